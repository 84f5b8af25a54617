// Written by `npm run types` from the migrations. Don't edit.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[]

export type Database = {
  __InternalSupabase: { PostgrestVersion: '12' }
  public: {
    Tables: {
      account_mails: {
        Row: {
          created_at: string
          email: string
          expires_at: string
          id: number
          origin: string
          purpose: string
          token_hash: string | null
          used_at: string | null
          user_id: string | null
        }
        Insert: {
          created_at?: string
          email: string
          expires_at: string
          origin: string
          purpose: string
          token_hash?: string | null
          used_at?: string | null
          user_id?: string | null
        }
        Update: {
          created_at?: string
          email?: string
          expires_at?: string
          origin?: string
          purpose?: string
          token_hash?: string | null
          used_at?: string | null
          user_id?: string | null
        }
        Relationships: []
      }
      activity_logs: {
        Row: {
          action: string
          created_at: string
          details: Json | null
          id: string
          resource_id: string | null
          resource_type: string | null
          user_id: string | null
        }
        Insert: {
          action: string
          created_at?: string
          details?: Json | null
          id?: string
          resource_id?: string | null
          resource_type?: string | null
          user_id?: string | null
        }
        Update: {
          action?: string
          created_at?: string
          details?: Json | null
          id?: string
          resource_id?: string | null
          resource_type?: string | null
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"activity_logs_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"activity_logs_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"activity_logs_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ad_engagements: {
        Row: {
          advertisement_id: string
          created_at: string
          engagement_type: string
          id: number
          related_post_id: string | null
          related_reel_id: string | null
          user_id: string | null
        }
        Insert: {
          advertisement_id: string
          created_at?: string
          engagement_type: string
          related_post_id?: string | null
          related_reel_id?: string | null
          user_id?: string | null
        }
        Update: {
          advertisement_id?: string
          created_at?: string
          engagement_type?: string
          related_post_id?: string | null
          related_reel_id?: string | null
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"ad_engagements_advertisement_id_fkey","columns":["advertisement_id"],"isOneToOne":false,"referencedRelation":"advertisements","referencedColumns":["id"]},
          {"foreignKeyName":"ad_engagements_related_post_id_fkey","columns":["related_post_id"],"isOneToOne":false,"referencedRelation":"posts","referencedColumns":["id"]},
          {"foreignKeyName":"ad_engagements_related_reel_id_fkey","columns":["related_reel_id"],"isOneToOne":false,"referencedRelation":"reels","referencedColumns":["id"]},
          {"foreignKeyName":"ad_engagements_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ad_engagements_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ad_engagements_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ad_payment_receipts: {
        Row: {
          advertisement_id: string | null
          amount: number
          currency: string
          id: string
          issued_at: string
          payment_submission_id: string
          receipt_number: string
          user_id: string | null
        }
        Insert: {
          advertisement_id?: string | null
          amount: number
          currency?: string
          id?: string
          issued_at?: string
          payment_submission_id: string
          receipt_number: string
          user_id?: string | null
        }
        Update: {
          advertisement_id?: string | null
          amount?: number
          currency?: string
          id?: string
          issued_at?: string
          payment_submission_id?: string
          receipt_number?: string
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"ad_payment_receipts_advertisement_id_fkey","columns":["advertisement_id"],"isOneToOne":false,"referencedRelation":"advertisements","referencedColumns":["id"]},
          {"foreignKeyName":"ad_payment_receipts_payment_submission_id_fkey","columns":["payment_submission_id"],"isOneToOne":false,"referencedRelation":"payment_submissions","referencedColumns":["id"]},
          {"foreignKeyName":"ad_payment_receipts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ad_payment_receipts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ad_payment_receipts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ad_system_settings: {
        Row: {
          id: string
          settings: Json
        }
        Insert: {
          id?: string
          settings?: Json
        }
        Update: {
          id?: string
          settings?: Json
        }
        Relationships: []
      }
      advertisement_clicks: {
        Row: {
          advertisement_id: string
          created_at: string
          id: number
          user_id: string | null
        }
        Insert: {
          advertisement_id: string
          created_at?: string
          user_id?: string | null
        }
        Update: {
          advertisement_id?: string
          created_at?: string
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"advertisement_clicks_advertisement_id_fkey","columns":["advertisement_id"],"isOneToOne":false,"referencedRelation":"advertisements","referencedColumns":["id"]},
          {"foreignKeyName":"advertisement_clicks_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"advertisement_clicks_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"advertisement_clicks_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      advertisement_impressions: {
        Row: {
          advertisement_id: string
          created_at: string
          id: number
          user_id: string | null
        }
        Insert: {
          advertisement_id: string
          created_at?: string
          user_id?: string | null
        }
        Update: {
          advertisement_id?: string
          created_at?: string
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"advertisement_impressions_advertisement_id_fkey","columns":["advertisement_id"],"isOneToOne":false,"referencedRelation":"advertisements","referencedColumns":["id"]},
          {"foreignKeyName":"advertisement_impressions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"advertisement_impressions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"advertisement_impressions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      advertisements: {
        Row: {
          active: boolean
          billing_provider: string | null
          billing_status: string
          billing_txn_id: string | null
          clicks: number
          comments: number
          created_at: string
          created_by: string | null
          cta_message: string | null
          cta_messenger_id: string | null
          cta_phone: string | null
          cta_type: string | null
          cta_url: string | null
          daily_budget: number | null
          description: string | null
          end_date: string | null
          id: string
          image_url: string | null
          impressions: number
          likes: number
          link_url: string | null
          paid_budget: number
          placement: string | null
          promoted_post_id: string | null
          promoted_reel_id: string | null
          rejection_reason: string | null
          shares: number
          spend: number
          sponsor_name: string | null
          sponsor_verified: boolean
          start_date: string | null
          status: string
          targeting: Json | null
          title: string | null
          total_budget: number | null
          type: string | null
          updated_at: string
          user_id: string | null
        }
        Insert: {
          active?: boolean
          billing_provider?: string | null
          billing_status?: string
          billing_txn_id?: string | null
          clicks?: number
          comments?: number
          created_at?: string
          created_by?: string | null
          cta_message?: string | null
          cta_messenger_id?: string | null
          cta_phone?: string | null
          cta_type?: string | null
          cta_url?: string | null
          daily_budget?: number | null
          description?: string | null
          end_date?: string | null
          id?: string
          image_url?: string | null
          impressions?: number
          likes?: number
          link_url?: string | null
          paid_budget?: number
          placement?: string | null
          promoted_post_id?: string | null
          promoted_reel_id?: string | null
          rejection_reason?: string | null
          shares?: number
          spend?: number
          sponsor_name?: string | null
          sponsor_verified?: boolean
          start_date?: string | null
          status?: string
          targeting?: Json | null
          title?: string | null
          total_budget?: number | null
          type?: string | null
          updated_at?: string
          user_id?: string | null
        }
        Update: {
          active?: boolean
          billing_provider?: string | null
          billing_status?: string
          billing_txn_id?: string | null
          clicks?: number
          comments?: number
          created_at?: string
          created_by?: string | null
          cta_message?: string | null
          cta_messenger_id?: string | null
          cta_phone?: string | null
          cta_type?: string | null
          cta_url?: string | null
          daily_budget?: number | null
          description?: string | null
          end_date?: string | null
          id?: string
          image_url?: string | null
          impressions?: number
          likes?: number
          link_url?: string | null
          paid_budget?: number
          placement?: string | null
          promoted_post_id?: string | null
          promoted_reel_id?: string | null
          rejection_reason?: string | null
          shares?: number
          spend?: number
          sponsor_name?: string | null
          sponsor_verified?: boolean
          start_date?: string | null
          status?: string
          targeting?: Json | null
          title?: string | null
          total_budget?: number | null
          type?: string | null
          updated_at?: string
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"advertisements_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_promoted_post_id_fkey","columns":["promoted_post_id"],"isOneToOne":false,"referencedRelation":"posts","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_promoted_reel_id_fkey","columns":["promoted_reel_id"],"isOneToOne":false,"referencedRelation":"reels","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"advertisements_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ai_message_feedback: {
        Row: {
          conversation_id: string
          created_at: string
          message_id: string
          rating: number
          user_id: string
        }
        Insert: {
          conversation_id: string
          created_at?: string
          message_id: string
          rating: number
          user_id: string
        }
        Update: {
          conversation_id?: string
          created_at?: string
          message_id?: string
          rating?: number
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"ai_message_feedback_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"ai_message_feedback_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ai_message_feedback_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ai_message_feedback_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ai_prompt_suggestions: {
        Row: {
          created_at: string
          created_by: string | null
          id: string
          rationale: string | null
          reviewed_at: string | null
          reviewed_by: string | null
          stats: Json | null
          status: string
          suggested_prompt: string
        }
        Insert: {
          created_at?: string
          created_by?: string | null
          id?: string
          rationale?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          stats?: Json | null
          status?: string
          suggested_prompt: string
        }
        Update: {
          created_at?: string
          created_by?: string | null
          id?: string
          rationale?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          stats?: Json | null
          status?: string
          suggested_prompt?: string
        }
        Relationships: [
          {"foreignKeyName":"ai_prompt_suggestions_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_suggestions_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_suggestions_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_suggestions_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_suggestions_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_suggestions_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ai_prompt_versions: {
        Row: {
          created_at: string
          created_by: string | null
          id: string
          is_active: boolean
          name: string
          prompt: string
          rollout_percent: number
        }
        Insert: {
          created_at?: string
          created_by?: string | null
          id?: string
          is_active?: boolean
          name?: string
          prompt: string
          rollout_percent?: number
        }
        Update: {
          created_at?: string
          created_by?: string | null
          id?: string
          is_active?: boolean
          name?: string
          prompt?: string
          rollout_percent?: number
        }
        Relationships: [
          {"foreignKeyName":"ai_prompt_versions_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_versions_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ai_prompt_versions_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ai_user_learnings: {
        Row: {
          ai_notes: string | null
          communication_style: string | null
          concerns: string[] | null
          conversation_patterns: Json | null
          goals: string[] | null
          interests: string[] | null
          preferred_topics: string[] | null
          relationship_status: string | null
          response_preferences: Json | null
          total_interactions: number
          updated_at: string
          user_id: string
          user_satisfaction_score: number | null
        }
        Insert: {
          ai_notes?: string | null
          communication_style?: string | null
          concerns?: string[] | null
          conversation_patterns?: Json | null
          goals?: string[] | null
          interests?: string[] | null
          preferred_topics?: string[] | null
          relationship_status?: string | null
          response_preferences?: Json | null
          total_interactions?: number
          updated_at?: string
          user_id: string
          user_satisfaction_score?: number | null
        }
        Update: {
          ai_notes?: string | null
          communication_style?: string | null
          concerns?: string[] | null
          conversation_patterns?: Json | null
          goals?: string[] | null
          interests?: string[] | null
          preferred_topics?: string[] | null
          relationship_status?: string | null
          response_preferences?: Json | null
          total_interactions?: number
          updated_at?: string
          user_id?: string
          user_satisfaction_score?: number | null
        }
        Relationships: [
          {"foreignKeyName":"ai_user_learnings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ai_user_learnings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ai_user_learnings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      anniversaries: {
        Row: {
          anniversary_date: string
          id: string
          relationship_id: string
          reminder_sent: boolean
        }
        Insert: {
          anniversary_date: string
          id?: string
          relationship_id: string
          reminder_sent?: boolean
        }
        Update: {
          anniversary_date?: string
          id?: string
          relationship_id?: string
          reminder_sent?: boolean
        }
        Relationships: [
          {"foreignKeyName":"anniversaries_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"anniversaries_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
        ]
      }
      app_settings: {
        Row: {
          has_value: boolean
          key: string
          updated_at: string | null
          updated_by: string | null
          value: string | null
        }
        Insert: {
          has_value?: boolean
          key: string
          updated_at?: string | null
          updated_by?: string | null
          value?: string | null
        }
        Update: {
          has_value?: boolean
          key?: string
          updated_at?: string | null
          updated_by?: string | null
          value?: string | null
        }
        Relationships: [
          {"foreignKeyName":"app_settings_updated_by_fkey","columns":["updated_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"app_settings_updated_by_fkey","columns":["updated_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"app_settings_updated_by_fkey","columns":["updated_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      ban_appeals: {
        Row: {
          admin_response: string | null
          appeal_type: string
          created_at: string
          id: string
          reason: string
          restricted_feature: string | null
          restriction_id: string | null
          reviewed_at: string | null
          reviewed_by: string | null
          status: string
          updated_at: string
          user_id: string
        }
        Insert: {
          admin_response?: string | null
          appeal_type: string
          created_at?: string
          id?: string
          reason: string
          restricted_feature?: string | null
          restriction_id?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          status?: string
          updated_at?: string
          user_id: string
        }
        Update: {
          admin_response?: string | null
          appeal_type?: string
          created_at?: string
          id?: string
          reason?: string
          restricted_feature?: string | null
          restriction_id?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          status?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"ban_appeals_restriction_id_fkey","columns":["restriction_id"],"isOneToOne":false,"referencedRelation":"user_restrictions","referencedColumns":["id"]},
          {"foreignKeyName":"ban_appeals_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ban_appeals_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ban_appeals_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"ban_appeals_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"ban_appeals_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"ban_appeals_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      blocked_users: {
        Row: {
          blocked_id: string
          blocker_id: string
          created_at: string
          id: string
        }
        Insert: {
          blocked_id: string
          blocker_id: string
          created_at?: string
          id?: string
        }
        Update: {
          blocked_id?: string
          blocker_id?: string
          created_at?: string
          id?: string
        }
        Relationships: [
          {"foreignKeyName":"blocked_users_blocked_id_fkey","columns":["blocked_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"blocked_users_blocked_id_fkey","columns":["blocked_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"blocked_users_blocked_id_fkey","columns":["blocked_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"blocked_users_blocker_id_fkey","columns":["blocker_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"blocked_users_blocker_id_fkey","columns":["blocker_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"blocked_users_blocker_id_fkey","columns":["blocker_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      chat_backgrounds: {
        Row: {
          background_type: string
          background_value: string
          conversation_id: string
          id: string
          opacity: number | null
          overlay_color: string | null
          updated_at: string
          user_id: string
        }
        Insert: {
          background_type: string
          background_value: string
          conversation_id: string
          id?: string
          opacity?: number | null
          overlay_color?: string | null
          updated_at?: string
          user_id: string
        }
        Update: {
          background_type?: string
          background_value?: string
          conversation_id?: string
          id?: string
          opacity?: number | null
          overlay_color?: string | null
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"chat_backgrounds_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"chat_backgrounds_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"chat_backgrounds_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"chat_backgrounds_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      cheating_alerts: {
        Row: {
          alert_type: string
          created_at: string
          description: string
          id: string
          partner_user_id: string | null
          read: boolean
          user_id: string
        }
        Insert: {
          alert_type: string
          created_at?: string
          description: string
          id?: string
          partner_user_id?: string | null
          read?: boolean
          user_id: string
        }
        Update: {
          alert_type?: string
          created_at?: string
          description?: string
          id?: string
          partner_user_id?: string | null
          read?: boolean
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"cheating_alerts_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"cheating_alerts_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"cheating_alerts_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"cheating_alerts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"cheating_alerts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"cheating_alerts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      comment_likes: {
        Row: {
          comment_id: string
          user_id: string
        }
        Insert: {
          comment_id: string
          user_id: string
        }
        Update: {
          comment_id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"comment_likes_comment_id_fkey","columns":["comment_id"],"isOneToOne":false,"referencedRelation":"comments","referencedColumns":["id"]},
          {"foreignKeyName":"comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      comments: {
        Row: {
          content: string
          created_at: string
          id: string
          like_count: number
          message_type: string
          parent_comment_id: string | null
          post_id: string
          sticker_id: string | null
          sticker_image_url: string | null
          updated_at: string | null
          user_id: string
        }
        Insert: {
          content?: string
          created_at?: string
          id?: string
          like_count?: number
          message_type?: string
          parent_comment_id?: string | null
          post_id: string
          sticker_id?: string | null
          sticker_image_url?: string | null
          updated_at?: string | null
          user_id: string
        }
        Update: {
          content?: string
          created_at?: string
          id?: string
          like_count?: number
          message_type?: string
          parent_comment_id?: string | null
          post_id?: string
          sticker_id?: string | null
          sticker_image_url?: string | null
          updated_at?: string | null
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"comments_parent_comment_id_fkey","columns":["parent_comment_id"],"isOneToOne":false,"referencedRelation":"comments","referencedColumns":["id"]},
          {"foreignKeyName":"comments_post_id_fkey","columns":["post_id"],"isOneToOne":false,"referencedRelation":"posts","referencedColumns":["id"]},
          {"foreignKeyName":"comments_sticker_id_fkey","columns":["sticker_id"],"isOneToOne":false,"referencedRelation":"stickers","referencedColumns":["id"]},
          {"foreignKeyName":"comments_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"comments_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"comments_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      conversations: {
        Row: {
          created_at: string
          higher_id: string
          id: string
          last_message: string | null
          last_message_at: string | null
          lower_id: string
          participant_ids: string[]
          updated_at: string
        }
        Insert: {
          created_at?: string
          id?: string
          last_message?: string | null
          last_message_at?: string | null
          participant_ids: string[]
          updated_at?: string
        }
        Update: {
          created_at?: string
          id?: string
          last_message?: string | null
          last_message_at?: string | null
          participant_ids?: string[]
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"conversations_higher_id_fkey","columns":["higher_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"conversations_higher_id_fkey","columns":["higher_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"conversations_higher_id_fkey","columns":["higher_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"conversations_lower_id_fkey","columns":["lower_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"conversations_lower_id_fkey","columns":["lower_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"conversations_lower_id_fkey","columns":["lower_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      couple_certificates: {
        Row: {
          certificate_url: string
          id: string
          issued_at: string
          relationship_id: string
          verification_selfie_url: string | null
        }
        Insert: {
          certificate_url: string
          id?: string
          issued_at?: string
          relationship_id: string
          verification_selfie_url?: string | null
        }
        Update: {
          certificate_url?: string
          id?: string
          issued_at?: string
          relationship_id?: string
          verification_selfie_url?: string | null
        }
        Relationships: [
          {"foreignKeyName":"couple_certificates_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"couple_certificates_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
        ]
      }
      daily_questions: {
        Row: {
          display_order: number
          id: string
          is_active: boolean
          question: string
        }
        Insert: {
          display_order?: number
          id?: string
          is_active?: boolean
          question: string
        }
        Update: {
          display_order?: number
          id?: string
          is_active?: boolean
          question?: string
        }
        Relationships: []
      }
      dating_compatibility_scores: {
        Row: {
          calculated_at: string
          compatibility_score: number | null
          user1_id: string
          user2_id: string
        }
        Insert: {
          calculated_at?: string
          compatibility_score?: number | null
          user1_id: string
          user2_id: string
        }
        Update: {
          calculated_at?: string
          compatibility_score?: number | null
          user1_id?: string
          user2_id?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_compatibility_scores_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_compatibility_scores_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_compatibility_scores_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_compatibility_scores_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_compatibility_scores_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_compatibility_scores_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_date_options: {
        Row: {
          description: string | null
          display_label: string | null
          display_order: number
          icon_emoji: string | null
          id: string
          is_active: boolean
          option_type: string
          option_value: string
        }
        Insert: {
          description?: string | null
          display_label?: string | null
          display_order?: number
          icon_emoji?: string | null
          id?: string
          is_active?: boolean
          option_type: string
          option_value: string
        }
        Update: {
          description?: string | null
          display_label?: string | null
          display_order?: number
          icon_emoji?: string | null
          id?: string
          is_active?: boolean
          option_type?: string
          option_value?: string
        }
        Relationships: []
      }
      dating_date_requests: {
        Row: {
          budget_range: string | null
          created_at: string
          date_description: string | null
          date_duration_hours: number
          date_location: string
          date_location_latitude: number | null
          date_location_longitude: number | null
          date_time: string
          date_title: string
          dress_code: string | null
          expense_handling: string
          from_user_id: string
          gender_preference: string
          id: string
          match_id: string | null
          number_of_people: number
          responded_at: string | null
          response_message: string | null
          special_requests: string | null
          status: string
          suggested_activities: string[] | null
          to_user_id: string
          updated_at: string
        }
        Insert: {
          budget_range?: string | null
          created_at?: string
          date_description?: string | null
          date_duration_hours?: number
          date_location: string
          date_location_latitude?: number | null
          date_location_longitude?: number | null
          date_time: string
          date_title: string
          dress_code?: string | null
          expense_handling?: string
          from_user_id: string
          gender_preference?: string
          id?: string
          match_id?: string | null
          number_of_people?: number
          responded_at?: string | null
          response_message?: string | null
          special_requests?: string | null
          status?: string
          suggested_activities?: string[] | null
          to_user_id: string
          updated_at?: string
        }
        Update: {
          budget_range?: string | null
          created_at?: string
          date_description?: string | null
          date_duration_hours?: number
          date_location?: string
          date_location_latitude?: number | null
          date_location_longitude?: number | null
          date_time?: string
          date_title?: string
          dress_code?: string | null
          expense_handling?: string
          from_user_id?: string
          gender_preference?: string
          id?: string
          match_id?: string | null
          number_of_people?: number
          responded_at?: string | null
          response_message?: string | null
          special_requests?: string | null
          status?: string
          suggested_activities?: string[] | null
          to_user_id?: string
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_date_requests_from_user_id_fkey","columns":["from_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_from_user_id_fkey","columns":["from_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_from_user_id_fkey","columns":["from_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_match_id_fkey","columns":["match_id"],"isOneToOne":false,"referencedRelation":"dating_matches","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_match_id_fkey","columns":["match_id"],"isOneToOne":false,"referencedRelation":"own_dating_matches","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_to_user_id_fkey","columns":["to_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_to_user_id_fkey","columns":["to_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_date_requests_to_user_id_fkey","columns":["to_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_interests: {
        Row: {
          category: string | null
          created_by: string | null
          display_order: number
          icon_emoji: string | null
          id: string
          is_active: boolean
          name: string
          updated_at: string | null
        }
        Insert: {
          category?: string | null
          created_by?: string | null
          display_order?: number
          icon_emoji?: string | null
          id?: string
          is_active?: boolean
          name: string
          updated_at?: string | null
        }
        Update: {
          category?: string | null
          created_by?: string | null
          display_order?: number
          icon_emoji?: string | null
          id?: string
          is_active?: boolean
          name?: string
          updated_at?: string | null
        }
        Relationships: [
          {"foreignKeyName":"dating_interests_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_interests_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_interests_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_likes: {
        Row: {
          created_at: string
          id: string
          is_super_like: boolean
          liked_id: string
          liker_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          is_super_like?: boolean
          liked_id: string
          liker_id: string
        }
        Update: {
          created_at?: string
          id?: string
          is_super_like?: boolean
          liked_id?: string
          liker_id?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_likes_liked_id_fkey","columns":["liked_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liked_id_fkey","columns":["liked_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liked_id_fkey","columns":["liked_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liker_id_fkey","columns":["liker_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liker_id_fkey","columns":["liker_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liker_id_fkey","columns":["liker_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_matches: {
        Row: {
          id: string
          is_unmatched: boolean
          matched_at: string
          user1_id: string
          user2_id: string
        }
        Insert: {
          id?: string
          is_unmatched?: boolean
          matched_at?: string
          user1_id: string
          user2_id: string
        }
        Update: {
          id?: string
          is_unmatched?: boolean
          matched_at?: string
          user1_id?: string
          user2_id?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_matches_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_passes: {
        Row: {
          id: string
          passed_id: string
          passer_id: string
        }
        Insert: {
          id?: string
          passed_id: string
          passer_id: string
        }
        Update: {
          id?: string
          passed_id?: string
          passer_id?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_passes_passed_id_fkey","columns":["passed_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_passes_passed_id_fkey","columns":["passed_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_passes_passed_id_fkey","columns":["passed_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_passes_passer_id_fkey","columns":["passer_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_passes_passer_id_fkey","columns":["passer_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_passes_passer_id_fkey","columns":["passer_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_photos: {
        Row: {
          dating_profile_id: string
          display_order: number
          id: string
          is_primary: boolean
          photo_url: string
        }
        Insert: {
          dating_profile_id: string
          display_order?: number
          id?: string
          is_primary?: boolean
          photo_url: string
        }
        Update: {
          dating_profile_id?: string
          display_order?: number
          id?: string
          is_primary?: boolean
          photo_url?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_photos_dating_profile_id_fkey","columns":["dating_profile_id"],"isOneToOne":false,"referencedRelation":"dating_profiles","referencedColumns":["id"]},
        ]
      }
      dating_profiles: {
        Row: {
          admin_limited: boolean
          admin_limited_at: string | null
          admin_limited_by: string | null
          admin_limited_reason: string | null
          admin_suspended: boolean
          admin_suspended_at: string | null
          admin_suspended_by: string | null
          admin_suspended_reason: string | null
          age: number | null
          age_range_max: number | null
          age_range_min: number | null
          bio: string | null
          created_at: string
          daily_question_answer: string | null
          daily_question_id: string | null
          drink: string | null
          gender: string | null
          headline: string | null
          id: string
          intention_tag: string | null
          interests: string[] | null
          intro_voice_url: string | null
          is_active: boolean
          kids: string | null
          local_food: string | null
          local_slang: string | null
          local_spot: string | null
          location_city: string | null
          location_country: string | null
          location_latitude: number | null
          location_longitude: number | null
          looking_for: string | null
          max_distance_km: number | null
          mood: string | null
          near_latitude: number | null
          near_longitude: number | null
          prompts: Json | null
          relationship_goals: string[] | null
          respect_first_badge: boolean | null
          smoke: string | null
          user_id: string
          values: string[] | null
          weekend_style: string | null
          what_im_looking_for: string | null
          what_makes_me_different: string | null
          work: string | null
        }
        Insert: {
          admin_limited?: boolean
          admin_limited_at?: string | null
          admin_limited_by?: string | null
          admin_limited_reason?: string | null
          admin_suspended?: boolean
          admin_suspended_at?: string | null
          admin_suspended_by?: string | null
          admin_suspended_reason?: string | null
          age?: number | null
          age_range_max?: number | null
          age_range_min?: number | null
          bio?: string | null
          created_at?: string
          daily_question_answer?: string | null
          daily_question_id?: string | null
          drink?: string | null
          gender?: string | null
          headline?: string | null
          id?: string
          intention_tag?: string | null
          interests?: string[] | null
          intro_voice_url?: string | null
          is_active?: boolean
          kids?: string | null
          local_food?: string | null
          local_slang?: string | null
          local_spot?: string | null
          location_city?: string | null
          location_country?: string | null
          location_latitude?: number | null
          location_longitude?: number | null
          looking_for?: string | null
          max_distance_km?: number | null
          mood?: string | null
          near_latitude?: number | null
          near_longitude?: number | null
          prompts?: Json | null
          relationship_goals?: string[] | null
          respect_first_badge?: boolean | null
          smoke?: string | null
          user_id: string
          values?: string[] | null
          weekend_style?: string | null
          what_im_looking_for?: string | null
          what_makes_me_different?: string | null
          work?: string | null
        }
        Update: {
          admin_limited?: boolean
          admin_limited_at?: string | null
          admin_limited_by?: string | null
          admin_limited_reason?: string | null
          admin_suspended?: boolean
          admin_suspended_at?: string | null
          admin_suspended_by?: string | null
          admin_suspended_reason?: string | null
          age?: number | null
          age_range_max?: number | null
          age_range_min?: number | null
          bio?: string | null
          created_at?: string
          daily_question_answer?: string | null
          daily_question_id?: string | null
          drink?: string | null
          gender?: string | null
          headline?: string | null
          id?: string
          intention_tag?: string | null
          interests?: string[] | null
          intro_voice_url?: string | null
          is_active?: boolean
          kids?: string | null
          local_food?: string | null
          local_slang?: string | null
          local_spot?: string | null
          location_city?: string | null
          location_country?: string | null
          location_latitude?: number | null
          location_longitude?: number | null
          looking_for?: string | null
          max_distance_km?: number | null
          mood?: string | null
          near_latitude?: number | null
          near_longitude?: number | null
          prompts?: Json | null
          relationship_goals?: string[] | null
          respect_first_badge?: boolean | null
          smoke?: string | null
          user_id?: string
          values?: string[] | null
          weekend_style?: string | null
          what_im_looking_for?: string | null
          what_makes_me_different?: string | null
          work?: string | null
        }
        Relationships: [
          {"foreignKeyName":"dating_profiles_admin_limited_by_fkey","columns":["admin_limited_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_admin_limited_by_fkey","columns":["admin_limited_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_admin_limited_by_fkey","columns":["admin_limited_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_admin_suspended_by_fkey","columns":["admin_suspended_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_admin_suspended_by_fkey","columns":["admin_suspended_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_admin_suspended_by_fkey","columns":["admin_suspended_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_daily_question_id_fkey","columns":["daily_question_id"],"isOneToOne":false,"referencedRelation":"daily_questions","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_usage_tracking: {
        Row: {
          created_at: string
          feature_name: string
          id: string
          period_end: string
          period_start: string
          usage_count: number
          user_id: string
        }
        Insert: {
          created_at?: string
          feature_name: string
          id?: string
          period_end: string
          period_start?: string
          usage_count?: number
          user_id: string
        }
        Update: {
          created_at?: string
          feature_name?: string
          id?: string
          period_end?: string
          period_start?: string
          usage_count?: number
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_usage_tracking_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_usage_tracking_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_usage_tracking_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      dating_videos: {
        Row: {
          dating_profile_id: string
          display_order: number
          duration_seconds: number | null
          id: string
          is_primary: boolean
          thumbnail_url: string | null
          video_url: string
        }
        Insert: {
          dating_profile_id: string
          display_order?: number
          duration_seconds?: number | null
          id?: string
          is_primary?: boolean
          thumbnail_url?: string | null
          video_url: string
        }
        Update: {
          dating_profile_id?: string
          display_order?: number
          duration_seconds?: number | null
          id?: string
          is_primary?: boolean
          thumbnail_url?: string | null
          video_url?: string
        }
        Relationships: [
          {"foreignKeyName":"dating_videos_dating_profile_id_fkey","columns":["dating_profile_id"],"isOneToOne":false,"referencedRelation":"dating_profiles","referencedColumns":["id"]},
        ]
      }
      disputes: {
        Row: {
          auto_resolve_at: string | null
          can_be_declined: boolean
          created_at: string
          description: string | null
          dispute_type: string
          id: string
          initiated_by: string | null
          relationship_id: string
          resolution: string | null
          resolved_at: string | null
          resolved_by: string | null
          status: string
        }
        Insert: {
          auto_resolve_at?: string | null
          can_be_declined?: boolean
          created_at?: string
          description?: string | null
          dispute_type: string
          id?: string
          initiated_by?: string | null
          relationship_id: string
          resolution?: string | null
          resolved_at?: string | null
          resolved_by?: string | null
          status?: string
        }
        Update: {
          auto_resolve_at?: string | null
          can_be_declined?: boolean
          created_at?: string
          description?: string | null
          dispute_type?: string
          id?: string
          initiated_by?: string | null
          relationship_id?: string
          resolution?: string | null
          resolved_at?: string | null
          resolved_by?: string | null
          status?: string
        }
        Relationships: [
          {"foreignKeyName":"disputes_initiated_by_fkey","columns":["initiated_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_initiated_by_fkey","columns":["initiated_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_initiated_by_fkey","columns":["initiated_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_resolved_by_fkey","columns":["resolved_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_resolved_by_fkey","columns":["resolved_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"disputes_resolved_by_fkey","columns":["resolved_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      escalation_events: {
        Row: {
          created_at: string
          escalation_level: number
          from_professional_id: string | null
          id: string
          reason: string | null
          result: string | null
          rule_id: string | null
          session_id: string
          to_professional_id: string | null
          updated_at: string | null
          user_confirmed: boolean | null
          user_notified: boolean
        }
        Insert: {
          created_at?: string
          escalation_level: number
          from_professional_id?: string | null
          id?: string
          reason?: string | null
          result?: string | null
          rule_id?: string | null
          session_id: string
          to_professional_id?: string | null
          updated_at?: string | null
          user_confirmed?: boolean | null
          user_notified?: boolean
        }
        Update: {
          created_at?: string
          escalation_level?: number
          from_professional_id?: string | null
          id?: string
          reason?: string | null
          result?: string | null
          rule_id?: string | null
          session_id?: string
          to_professional_id?: string | null
          updated_at?: string | null
          user_confirmed?: boolean | null
          user_notified?: boolean
        }
        Relationships: [
          {"foreignKeyName":"escalation_events_from_professional_id_fkey","columns":["from_professional_id"],"isOneToOne":false,"referencedRelation":"professional_profiles","referencedColumns":["id"]},
          {"foreignKeyName":"escalation_events_from_professional_id_fkey","columns":["from_professional_id"],"isOneToOne":false,"referencedRelation":"session_professionals","referencedColumns":["id"]},
          {"foreignKeyName":"escalation_events_rule_id_fkey","columns":["rule_id"],"isOneToOne":false,"referencedRelation":"escalation_rules","referencedColumns":["id"]},
          {"foreignKeyName":"escalation_events_session_id_fkey","columns":["session_id"],"isOneToOne":false,"referencedRelation":"professional_sessions","referencedColumns":["id"]},
          {"foreignKeyName":"escalation_events_to_professional_id_fkey","columns":["to_professional_id"],"isOneToOne":false,"referencedRelation":"professional_profiles","referencedColumns":["id"]},
          {"foreignKeyName":"escalation_events_to_professional_id_fkey","columns":["to_professional_id"],"isOneToOne":false,"referencedRelation":"session_professionals","referencedColumns":["id"]},
        ]
      }
      escalation_rules: {
        Row: {
          created_at: string
          description: string | null
          enabled: boolean | null
          escalation_strategy: string | null
          fallback_rules: Json | null
          id: string
          is_active: boolean | null
          max_attempts: number | null
          max_escalation_attempts: number | null
          name: string | null
          priority: number | null
          require_user_confirmation: boolean | null
          role_id: string | null
          rule_name: string | null
          rule_type: string | null
          timeout_seconds: number | null
          trigger_type: string | null
          updated_at: string
        }
        Insert: {
          created_at?: string
          description?: string | null
          enabled?: boolean | null
          escalation_strategy?: string | null
          fallback_rules?: Json | null
          id?: string
          is_active?: boolean | null
          max_attempts?: number | null
          max_escalation_attempts?: number | null
          name?: string | null
          priority?: number | null
          require_user_confirmation?: boolean | null
          role_id?: string | null
          rule_name?: string | null
          rule_type?: string | null
          timeout_seconds?: number | null
          trigger_type?: string | null
          updated_at?: string
        }
        Update: {
          created_at?: string
          description?: string | null
          enabled?: boolean | null
          escalation_strategy?: string | null
          fallback_rules?: Json | null
          id?: string
          is_active?: boolean | null
          max_attempts?: number | null
          max_escalation_attempts?: number | null
          name?: string | null
          priority?: number | null
          require_user_confirmation?: boolean | null
          role_id?: string | null
          rule_name?: string | null
          rule_type?: string | null
          timeout_seconds?: number | null
          trigger_type?: string | null
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"escalation_rules_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
        ]
      }
      face_embeddings: {
        Row: {
          face_photo_url: string | null
          face_service_id: string
          face_service_type: string
          partner_name: string | null
          partner_phone: string | null
          relationship_id: string
          updated_at: string
        }
        Insert: {
          face_photo_url?: string | null
          face_service_id: string
          face_service_type: string
          partner_name?: string | null
          partner_phone?: string | null
          relationship_id: string
          updated_at?: string
        }
        Update: {
          face_photo_url?: string | null
          face_service_id?: string
          face_service_type?: string
          partner_name?: string | null
          partner_phone?: string | null
          relationship_id?: string
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"face_embeddings_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"face_embeddings_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
        ]
      }
      face_matching_providers: {
        Row: {
          aws_access_key_id: string | null
          aws_region: string | null
          aws_secret_access_key: string | null
          azure_endpoint: string | null
          azure_subscription_key: string | null
          created_at: string
          created_by: string | null
          custom_api_endpoint: string | null
          custom_api_key: string | null
          custom_config: Json | null
          enabled: boolean
          google_credentials_json: string | null
          google_project_id: string | null
          id: string
          is_active: boolean
          max_results: number | null
          name: string
          provider_type: string
          similarity_threshold: number
        }
        Insert: {
          aws_access_key_id?: string | null
          aws_region?: string | null
          aws_secret_access_key?: string | null
          azure_endpoint?: string | null
          azure_subscription_key?: string | null
          created_at?: string
          created_by?: string | null
          custom_api_endpoint?: string | null
          custom_api_key?: string | null
          custom_config?: Json | null
          enabled?: boolean
          google_credentials_json?: string | null
          google_project_id?: string | null
          id?: string
          is_active?: boolean
          max_results?: number | null
          name: string
          provider_type: string
          similarity_threshold?: number
        }
        Update: {
          aws_access_key_id?: string | null
          aws_region?: string | null
          aws_secret_access_key?: string | null
          azure_endpoint?: string | null
          azure_subscription_key?: string | null
          created_at?: string
          created_by?: string | null
          custom_api_endpoint?: string | null
          custom_api_key?: string | null
          custom_config?: Json | null
          enabled?: boolean
          google_credentials_json?: string | null
          google_project_id?: string | null
          id?: string
          is_active?: boolean
          max_results?: number | null
          name?: string
          provider_type?: string
          similarity_threshold?: number
        }
        Relationships: [
          {"foreignKeyName":"face_matching_providers_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"face_matching_providers_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"face_matching_providers_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      false_relationship_reports: {
        Row: {
          created_at: string
          evidence_urls: string[] | null
          id: string
          reason: string | null
          relationship_id: string | null
          reported_by: string | null
          resolution: string | null
          resolved_at: string | null
          resolved_by: string | null
          status: string
          updated_at: string
        }
        Insert: {
          created_at?: string
          evidence_urls?: string[] | null
          id?: string
          reason?: string | null
          relationship_id?: string | null
          reported_by?: string | null
          resolution?: string | null
          resolved_at?: string | null
          resolved_by?: string | null
          status?: string
          updated_at?: string
        }
        Update: {
          created_at?: string
          evidence_urls?: string[] | null
          id?: string
          reason?: string | null
          relationship_id?: string | null
          reported_by?: string | null
          resolution?: string | null
          resolved_at?: string | null
          resolved_by?: string | null
          status?: string
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"false_relationship_reports_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_reported_by_fkey","columns":["reported_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_reported_by_fkey","columns":["reported_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_reported_by_fkey","columns":["reported_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_resolved_by_fkey","columns":["resolved_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_resolved_by_fkey","columns":["resolved_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"false_relationship_reports_resolved_by_fkey","columns":["resolved_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      feed_changes: {
        Row: {
          changed_at: string
          item_id: string
          kind: string
          visible: boolean
        }
        Insert: {
          changed_at?: string
          item_id: string
          kind: string
          visible: boolean
        }
        Update: {
          changed_at?: string
          item_id?: string
          kind?: string
          visible?: boolean
        }
        Relationships: []
      }
      follows: {
        Row: {
          created_at: string
          follower_id: string
          following_id: string
          id: string
        }
        Insert: {
          created_at?: string
          follower_id: string
          following_id: string
          id?: string
        }
        Update: {
          created_at?: string
          follower_id?: string
          following_id?: string
          id?: string
        }
        Relationships: [
          {"foreignKeyName":"follows_follower_id_fkey","columns":["follower_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"follows_follower_id_fkey","columns":["follower_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"follows_follower_id_fkey","columns":["follower_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"follows_following_id_fkey","columns":["following_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"follows_following_id_fkey","columns":["following_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"follows_following_id_fkey","columns":["following_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      friends: {
        Row: {
          friend_id: string
          status: string
          user_id: string
        }
        Insert: {
          friend_id: string
          status?: string
          user_id: string
        }
        Update: {
          friend_id?: string
          status?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"friends_friend_id_fkey","columns":["friend_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"friends_friend_id_fkey","columns":["friend_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"friends_friend_id_fkey","columns":["friend_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"friends_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"friends_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"friends_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      infidelity_reports: {
        Row: {
          created_at: string
          evidence: Json | null
          first_warning_at: string | null
          id: string
          last_warning_at: string | null
          partner_user_id: string
          relationship_id: string
          report_type: string
          reviewed_at: string | null
          reviewed_by: string | null
          status: string
          summary: string | null
          user_id: string
          warning_count: number
        }
        Insert: {
          created_at?: string
          evidence?: Json | null
          first_warning_at?: string | null
          id?: string
          last_warning_at?: string | null
          partner_user_id: string
          relationship_id: string
          report_type: string
          reviewed_at?: string | null
          reviewed_by?: string | null
          status?: string
          summary?: string | null
          user_id: string
          warning_count?: number
        }
        Update: {
          created_at?: string
          evidence?: Json | null
          first_warning_at?: string | null
          id?: string
          last_warning_at?: string | null
          partner_user_id?: string
          relationship_id?: string
          report_type?: string
          reviewed_at?: string | null
          reviewed_by?: string | null
          status?: string
          summary?: string | null
          user_id?: string
          warning_count?: number
        }
        Relationships: [
          {"foreignKeyName":"infidelity_reports_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"infidelity_reports_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      legal_documents: {
        Row: {
          content: string
          created_at: string
          created_by: string | null
          display_location: string[]
          id: string
          is_active: boolean
          is_required: boolean
          last_updated_by: string | null
          slug: string
          title: string
          updated_at: string
          version: string
        }
        Insert: {
          content: string
          created_at?: string
          created_by?: string | null
          display_location?: string[]
          id?: string
          is_active?: boolean
          is_required?: boolean
          last_updated_by?: string | null
          slug: string
          title: string
          updated_at?: string
          version?: string
        }
        Update: {
          content?: string
          created_at?: string
          created_by?: string | null
          display_location?: string[]
          id?: string
          is_active?: boolean
          is_required?: boolean
          last_updated_by?: string | null
          slug?: string
          title?: string
          updated_at?: string
          version?: string
        }
        Relationships: [
          {"foreignKeyName":"legal_documents_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"legal_documents_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"legal_documents_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"legal_documents_last_updated_by_fkey","columns":["last_updated_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"legal_documents_last_updated_by_fkey","columns":["last_updated_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"legal_documents_last_updated_by_fkey","columns":["last_updated_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      message_warnings: {
        Row: {
          acknowledged: boolean
          acknowledged_at: string | null
          conversation_id: string
          created_at: string
          id: string
          message_content: string | null
          message_id: string
          partner_user_id: string | null
          severity: string
          trigger_words: string[] | null
          user_id: string
          warning_type: string | null
        }
        Insert: {
          acknowledged?: boolean
          acknowledged_at?: string | null
          conversation_id: string
          created_at?: string
          id?: string
          message_content?: string | null
          message_id: string
          partner_user_id?: string | null
          severity: string
          trigger_words?: string[] | null
          user_id: string
          warning_type?: string | null
        }
        Update: {
          acknowledged?: boolean
          acknowledged_at?: string | null
          conversation_id?: string
          created_at?: string
          id?: string
          message_content?: string | null
          message_id?: string
          partner_user_id?: string | null
          severity?: string
          trigger_words?: string[] | null
          user_id?: string
          warning_type?: string | null
        }
        Relationships: [
          {"foreignKeyName":"message_warnings_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_message_id_fkey","columns":["message_id"],"isOneToOne":false,"referencedRelation":"messages","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"message_warnings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      messages: {
        Row: {
          content: string
          conversation_id: string
          created_at: string
          deleted_for_receiver: boolean
          deleted_for_sender: boolean
          document_name: string | null
          document_url: string | null
          id: string
          media_url: string | null
          message_type: string
          read: boolean
          receiver_id: string
          sender_id: string
          status_id: string | null
          status_preview_url: string | null
          sticker_id: string | null
        }
        Insert: {
          content?: string
          conversation_id: string
          created_at?: string
          deleted_for_receiver?: boolean
          deleted_for_sender?: boolean
          document_name?: string | null
          document_url?: string | null
          id?: string
          media_url?: string | null
          message_type?: string
          read?: boolean
          receiver_id: string
          sender_id: string
          status_id?: string | null
          status_preview_url?: string | null
          sticker_id?: string | null
        }
        Update: {
          content?: string
          conversation_id?: string
          created_at?: string
          deleted_for_receiver?: boolean
          deleted_for_sender?: boolean
          document_name?: string | null
          document_url?: string | null
          id?: string
          media_url?: string | null
          message_type?: string
          read?: boolean
          receiver_id?: string
          sender_id?: string
          status_id?: string | null
          status_preview_url?: string | null
          sticker_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"messages_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"messages_receiver_id_fkey","columns":["receiver_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"messages_receiver_id_fkey","columns":["receiver_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"messages_receiver_id_fkey","columns":["receiver_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sender_id_fkey","columns":["sender_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sender_id_fkey","columns":["sender_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sender_id_fkey","columns":["sender_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sticker_id_fkey","columns":["sticker_id"],"isOneToOne":false,"referencedRelation":"stickers","referencedColumns":["id"]},
        ]
      }
      notifications: {
        Row: {
          created_at: string
          data: Json | null
          id: string
          message: string | null
          read: boolean
          title: string
          type: string
          user_id: string
        }
        Insert: {
          created_at?: string
          data?: Json | null
          id?: string
          message?: string | null
          read?: boolean
          title: string
          type: string
          user_id: string
        }
        Update: {
          created_at?: string
          data?: Json | null
          id?: string
          message?: string | null
          read?: boolean
          title?: string
          type?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"notifications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"notifications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"notifications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      payment_methods: {
        Row: {
          account_details: Json | null
          description: string | null
          display_order: number
          icon_emoji: string | null
          id: string
          instructions: string | null
          is_active: boolean
          name: string
          payment_type: string
        }
        Insert: {
          account_details?: Json | null
          description?: string | null
          display_order?: number
          icon_emoji?: string | null
          id?: string
          instructions?: string | null
          is_active?: boolean
          name: string
          payment_type?: string
        }
        Update: {
          account_details?: Json | null
          description?: string | null
          display_order?: number
          icon_emoji?: string | null
          id?: string
          instructions?: string | null
          is_active?: boolean
          name?: string
          payment_type?: string
        }
        Relationships: []
      }
      payment_submissions: {
        Row: {
          advertisement_id: string | null
          amount: number
          covers_budget: number | null
          created_at: string
          currency: string
          id: string
          notes: string | null
          payment_date: string
          payment_method_id: string | null
          payment_proof_url: string
          proof_checksum: string | null
          rejection_reason: string | null
          status: string
          transaction_reference: string | null
          user_id: string | null
          verified_at: string | null
          verified_by: string | null
        }
        Insert: {
          advertisement_id?: string | null
          amount: number
          covers_budget?: number | null
          created_at?: string
          currency?: string
          id?: string
          notes?: string | null
          payment_date?: string
          payment_method_id?: string | null
          payment_proof_url: string
          proof_checksum?: string | null
          rejection_reason?: string | null
          status?: string
          transaction_reference?: string | null
          user_id?: string | null
          verified_at?: string | null
          verified_by?: string | null
        }
        Update: {
          advertisement_id?: string | null
          amount?: number
          covers_budget?: number | null
          created_at?: string
          currency?: string
          id?: string
          notes?: string | null
          payment_date?: string
          payment_method_id?: string | null
          payment_proof_url?: string
          proof_checksum?: string | null
          rejection_reason?: string | null
          status?: string
          transaction_reference?: string | null
          user_id?: string | null
          verified_at?: string | null
          verified_by?: string | null
        }
        Relationships: [
          {"foreignKeyName":"payment_submissions_advertisement_id_fkey","columns":["advertisement_id"],"isOneToOne":false,"referencedRelation":"advertisements","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_payment_method_id_fkey","columns":["payment_method_id"],"isOneToOne":false,"referencedRelation":"payment_methods","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_verified_by_fkey","columns":["verified_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_verified_by_fkey","columns":["verified_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"payment_submissions_verified_by_fkey","columns":["verified_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      post_likes: {
        Row: {
          id: string
          post_id: string
          user_id: string
        }
        Insert: {
          id?: string
          post_id: string
          user_id: string
        }
        Update: {
          id?: string
          post_id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"post_likes_post_id_fkey","columns":["post_id"],"isOneToOne":false,"referencedRelation":"posts","referencedColumns":["id"]},
          {"foreignKeyName":"post_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"post_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"post_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      posts: {
        Row: {
          comment_count: number
          content: string | null
          created_at: string
          id: string
          like_count: number
          media_type: string | null
          media_urls: string[] | null
          moderated_at: string | null
          moderated_by: string | null
          moderation_reason: string | null
          moderation_status: string
          updated_at: string | null
          user_id: string
        }
        Insert: {
          comment_count?: number
          content?: string | null
          created_at?: string
          id?: string
          like_count?: number
          media_type?: string | null
          media_urls?: string[] | null
          moderated_at?: string | null
          moderated_by?: string | null
          moderation_reason?: string | null
          moderation_status?: string
          updated_at?: string | null
          user_id: string
        }
        Update: {
          comment_count?: number
          content?: string | null
          created_at?: string
          id?: string
          like_count?: number
          media_type?: string | null
          media_urls?: string[] | null
          moderated_at?: string | null
          moderated_by?: string | null
          moderation_reason?: string | null
          moderation_status?: string
          updated_at?: string | null
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"posts_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"posts_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"posts_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"posts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"posts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"posts_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      presence_changes: {
        Row: {
          changes: number
          id: string
          user_id: string
        }
        Insert: {
          changes?: number
          id?: string
          user_id: string
        }
        Update: {
          changes?: number
          id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"presence_changes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"presence_changes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"presence_changes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      professional_applications: {
        Row: {
          application_data: Json
          created_at: string
          id: string
          rejection_reason: string | null
          review_notes: string | null
          reviewed_at: string | null
          reviewed_by: string | null
          role_id: string
          status: string
          user_id: string
        }
        Insert: {
          application_data: Json
          created_at?: string
          id?: string
          rejection_reason?: string | null
          review_notes?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          role_id: string
          status?: string
          user_id: string
        }
        Update: {
          application_data?: Json
          created_at?: string
          id?: string
          rejection_reason?: string | null
          review_notes?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          role_id?: string
          status?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"professional_applications_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      professional_profiles: {
        Row: {
          approval_status: string
          approved_at: string | null
          approved_by: string | null
          bio: string | null
          created_at: string
          credential_documents: Json
          credentials: string[]
          full_name: string
          id: string
          in_person_availability: boolean
          is_active: boolean
          languages: string[]
          location: string | null
          location_coordinates: Json | null
          max_concurrent_sessions: number | null
          online_availability: boolean
          pricing_info: Json | null
          public_profile_url: string | null
          quiet_hours_end: string | null
          quiet_hours_start: string | null
          quiet_hours_timezone: string | null
          rating_average: number
          rating_count: number
          rejection_reason: string | null
          review_count: number
          role_id: string
          service_areas: string[]
          updated_at: string
          user_id: string
          was_suspended: boolean
        }
        Insert: {
          approval_status?: string
          approved_at?: string | null
          approved_by?: string | null
          bio?: string | null
          created_at?: string
          credential_documents?: Json
          credentials?: string[]
          full_name: string
          id?: string
          in_person_availability?: boolean
          is_active?: boolean
          languages?: string[]
          location?: string | null
          location_coordinates?: Json | null
          max_concurrent_sessions?: number | null
          online_availability?: boolean
          pricing_info?: Json | null
          public_profile_url?: string | null
          quiet_hours_end?: string | null
          quiet_hours_start?: string | null
          quiet_hours_timezone?: string | null
          rating_average?: number
          rating_count?: number
          rejection_reason?: string | null
          review_count?: number
          role_id: string
          service_areas?: string[]
          updated_at?: string
          user_id: string
          was_suspended?: boolean
        }
        Update: {
          approval_status?: string
          approved_at?: string | null
          approved_by?: string | null
          bio?: string | null
          created_at?: string
          credential_documents?: Json
          credentials?: string[]
          full_name?: string
          id?: string
          in_person_availability?: boolean
          is_active?: boolean
          languages?: string[]
          location?: string | null
          location_coordinates?: Json | null
          max_concurrent_sessions?: number | null
          online_availability?: boolean
          pricing_info?: Json | null
          public_profile_url?: string | null
          quiet_hours_end?: string | null
          quiet_hours_start?: string | null
          quiet_hours_timezone?: string | null
          rating_average?: number
          rating_count?: number
          rejection_reason?: string | null
          review_count?: number
          role_id?: string
          service_areas?: string[]
          updated_at?: string
          user_id?: string
          was_suspended?: boolean
        }
        Relationships: [
          {"foreignKeyName":"professional_profiles_approved_by_fkey","columns":["approved_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_approved_by_fkey","columns":["approved_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_approved_by_fkey","columns":["approved_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      professional_reviews: {
        Row: {
          created_at: string
          id: string
          is_anonymous: boolean
          moderated_at: string | null
          moderated_by: string | null
          moderation_reason: string | null
          moderation_status: string
          professional_id: string
          rating: number
          review_text: string | null
          session_id: string | null
          updated_at: string
          user_id: string | null
        }
        Insert: {
          created_at?: string
          id?: string
          is_anonymous?: boolean
          moderated_at?: string | null
          moderated_by?: string | null
          moderation_reason?: string | null
          moderation_status?: string
          professional_id: string
          rating: number
          review_text?: string | null
          session_id?: string | null
          updated_at?: string
          user_id?: string | null
        }
        Update: {
          created_at?: string
          id?: string
          is_anonymous?: boolean
          moderated_at?: string | null
          moderated_by?: string | null
          moderation_reason?: string | null
          moderation_status?: string
          professional_id?: string
          rating?: number
          review_text?: string | null
          session_id?: string | null
          updated_at?: string
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"professional_reviews_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"professional_profiles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"session_professionals","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_session_id_fkey","columns":["session_id"],"isOneToOne":false,"referencedRelation":"professional_sessions","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_reviews_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      professional_roles: {
        Row: {
          ai_matching_rules: Json
          approval_required: boolean
          category: string
          created_at: string
          created_by: string | null
          description: string | null
          disclaimer_text: string | null
          display_order: number
          eligible_for_live_chat: boolean
          id: string
          is_active: boolean
          name: string
          requires_credentials: boolean
          requires_verification: boolean
          updated_at: string
        }
        Insert: {
          ai_matching_rules?: Json
          approval_required?: boolean
          category: string
          created_at?: string
          created_by?: string | null
          description?: string | null
          disclaimer_text?: string | null
          display_order?: number
          eligible_for_live_chat?: boolean
          id?: string
          is_active?: boolean
          name: string
          requires_credentials?: boolean
          requires_verification?: boolean
          updated_at?: string
        }
        Update: {
          ai_matching_rules?: Json
          approval_required?: boolean
          category?: string
          created_at?: string
          created_by?: string | null
          description?: string | null
          disclaimer_text?: string | null
          display_order?: number
          eligible_for_live_chat?: boolean
          id?: string
          is_active?: boolean
          name?: string
          requires_credentials?: boolean
          requires_verification?: boolean
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"professional_roles_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_roles_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_roles_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      professional_sessions: {
        Row: {
          address_requested_at: string | null
          ai_observer_mode: boolean
          ai_summary: string | null
          booking_fee_amount: number | null
          booking_fee_currency: string | null
          booking_notes: string | null
          cancellation_reason: string | null
          cancellation_requested_at: string | null
          cancellation_requested_by: string | null
          consent_given_at: string | null
          conversation_id: string | null
          created_at: string
          emergency_advice: string | null
          ended_by: string | null
          ended_reason: string | null
          escalation_level: number
          escalation_reason: string | null
          id: string
          location_address: string | null
          location_notes: string | null
          location_type: string | null
          payment_status: string | null
          professional_ended_at: string | null
          professional_id: string | null
          professional_joined_at: string | null
          request_id: string
          reschedule_reason: string | null
          reschedule_requested_at: string | null
          reschedule_requested_by: string | null
          rescheduled_from_session_id: string | null
          role_id: string | null
          scheduled_date: string | null
          scheduled_duration_minutes: number | null
          session_type: string
          status: string
          updated_at: string
          user_consent_given: boolean
          user_id: string | null
        }
        Insert: {
          address_requested_at?: string | null
          ai_observer_mode?: boolean
          ai_summary?: string | null
          booking_fee_amount?: number | null
          booking_fee_currency?: string | null
          booking_notes?: string | null
          cancellation_reason?: string | null
          cancellation_requested_at?: string | null
          cancellation_requested_by?: string | null
          consent_given_at?: string | null
          conversation_id?: string | null
          created_at?: string
          emergency_advice?: string | null
          ended_by?: string | null
          ended_reason?: string | null
          escalation_level?: number
          escalation_reason?: string | null
          id?: string
          location_address?: string | null
          location_notes?: string | null
          location_type?: string | null
          payment_status?: string | null
          professional_ended_at?: string | null
          professional_id?: string | null
          professional_joined_at?: string | null
          request_id?: string
          reschedule_reason?: string | null
          reschedule_requested_at?: string | null
          reschedule_requested_by?: string | null
          rescheduled_from_session_id?: string | null
          role_id?: string | null
          scheduled_date?: string | null
          scheduled_duration_minutes?: number | null
          session_type: string
          status: string
          updated_at?: string
          user_consent_given?: boolean
          user_id?: string | null
        }
        Update: {
          address_requested_at?: string | null
          ai_observer_mode?: boolean
          ai_summary?: string | null
          booking_fee_amount?: number | null
          booking_fee_currency?: string | null
          booking_notes?: string | null
          cancellation_reason?: string | null
          cancellation_requested_at?: string | null
          cancellation_requested_by?: string | null
          consent_given_at?: string | null
          conversation_id?: string | null
          created_at?: string
          emergency_advice?: string | null
          ended_by?: string | null
          ended_reason?: string | null
          escalation_level?: number
          escalation_reason?: string | null
          id?: string
          location_address?: string | null
          location_notes?: string | null
          location_type?: string | null
          payment_status?: string | null
          professional_ended_at?: string | null
          professional_id?: string | null
          professional_joined_at?: string | null
          request_id?: string
          reschedule_reason?: string | null
          reschedule_requested_at?: string | null
          reschedule_requested_by?: string | null
          rescheduled_from_session_id?: string | null
          role_id?: string | null
          scheduled_date?: string | null
          scheduled_duration_minutes?: number | null
          session_type?: string
          status?: string
          updated_at?: string
          user_consent_given?: boolean
          user_id?: string | null
        }
        Relationships: [
          {"foreignKeyName":"professional_sessions_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"professional_profiles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"session_professionals","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_rescheduled_from_session_id_fkey","columns":["rescheduled_from_session_id"],"isOneToOne":false,"referencedRelation":"professional_sessions","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      professional_status: {
        Row: {
          current_session_count: number
          id: string
          last_seen_at: string | null
          professional_id: string
          status: string
          status_override: boolean
          status_override_by: string | null
          status_override_until: string | null
          updated_at: string
        }
        Insert: {
          current_session_count?: number
          id?: string
          last_seen_at?: string | null
          professional_id: string
          status?: string
          status_override?: boolean
          status_override_by?: string | null
          status_override_until?: string | null
          updated_at?: string
        }
        Update: {
          current_session_count?: number
          id?: string
          last_seen_at?: string | null
          professional_id?: string
          status?: string
          status_override?: boolean
          status_override_by?: string | null
          status_override_until?: string | null
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"professional_status_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"professional_profiles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_status_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"session_professionals","referencedColumns":["id"]},
          {"foreignKeyName":"professional_status_status_override_by_fkey","columns":["status_override_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_status_status_override_by_fkey","columns":["status_override_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_status_status_override_by_fkey","columns":["status_override_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      profiles: {
        Row: {
          id: string
          is_confirmed_elsewhere: boolean
          is_verified: boolean
        }
        Insert: {
          id: string
          is_confirmed_elsewhere?: boolean
          is_verified?: boolean
        }
        Update: {
          id?: string
          is_confirmed_elsewhere?: boolean
          is_verified?: boolean
        }
        Relationships: [
          {"foreignKeyName":"profiles_id_fkey","columns":["id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"profiles_id_fkey","columns":["id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"profiles_id_fkey","columns":["id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      push_notification_tokens: {
        Row: {
          active: boolean
          auth_session_id: string | null
          platform: string
          token: string
          updated_at: string
          user_id: string
        }
        Insert: {
          active?: boolean
          auth_session_id?: string | null
          platform?: string
          token: string
          updated_at?: string
          user_id: string
        }
        Update: {
          active?: boolean
          auth_session_id?: string | null
          platform?: string
          token?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"push_notification_tokens_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"push_notification_tokens_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"push_notification_tokens_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      reel_comment_likes: {
        Row: {
          comment_id: string
          user_id: string
        }
        Insert: {
          comment_id: string
          user_id: string
        }
        Update: {
          comment_id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"reel_comment_likes_comment_id_fkey","columns":["comment_id"],"isOneToOne":false,"referencedRelation":"reel_comments","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      reel_comments: {
        Row: {
          content: string
          created_at: string
          id: string
          like_count: number
          message_type: string
          parent_comment_id: string | null
          reel_id: string
          sticker_id: string | null
          sticker_image_url: string | null
          updated_at: string | null
          user_id: string
        }
        Insert: {
          content?: string
          created_at?: string
          id?: string
          like_count?: number
          message_type?: string
          parent_comment_id?: string | null
          reel_id: string
          sticker_id?: string | null
          sticker_image_url?: string | null
          updated_at?: string | null
          user_id: string
        }
        Update: {
          content?: string
          created_at?: string
          id?: string
          like_count?: number
          message_type?: string
          parent_comment_id?: string | null
          reel_id?: string
          sticker_id?: string | null
          sticker_image_url?: string | null
          updated_at?: string | null
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"reel_comments_parent_comment_id_fkey","columns":["parent_comment_id"],"isOneToOne":false,"referencedRelation":"reel_comments","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comments_reel_id_fkey","columns":["reel_id"],"isOneToOne":false,"referencedRelation":"reels","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comments_sticker_id_fkey","columns":["sticker_id"],"isOneToOne":false,"referencedRelation":"stickers","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comments_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comments_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comments_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      reel_likes: {
        Row: {
          id: string
          reel_id: string
          user_id: string
        }
        Insert: {
          id?: string
          reel_id: string
          user_id: string
        }
        Update: {
          id?: string
          reel_id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"reel_likes_reel_id_fkey","columns":["reel_id"],"isOneToOne":false,"referencedRelation":"reels","referencedColumns":["id"]},
          {"foreignKeyName":"reel_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reel_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reel_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      reels: {
        Row: {
          caption: string | null
          comment_count: number
          created_at: string
          id: string
          like_count: number
          moderated_at: string | null
          moderated_by: string | null
          moderation_reason: string | null
          moderation_status: string
          thumbnail_url: string | null
          updated_at: string | null
          user_id: string
          video_url: string
          view_count: number
        }
        Insert: {
          caption?: string | null
          comment_count?: number
          created_at?: string
          id?: string
          like_count?: number
          moderated_at?: string | null
          moderated_by?: string | null
          moderation_reason?: string | null
          moderation_status?: string
          thumbnail_url?: string | null
          updated_at?: string | null
          user_id: string
          video_url: string
          view_count?: number
        }
        Update: {
          caption?: string | null
          comment_count?: number
          created_at?: string
          id?: string
          like_count?: number
          moderated_at?: string | null
          moderated_by?: string | null
          moderation_reason?: string | null
          moderation_status?: string
          thumbnail_url?: string | null
          updated_at?: string | null
          user_id?: string
          video_url?: string
          view_count?: number
        }
        Relationships: [
          {"foreignKeyName":"reels_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reels_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reels_moderated_by_fkey","columns":["moderated_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"reels_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reels_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reels_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      relationship_requests: {
        Row: {
          created_at: string
          from_user_id: string
          from_user_name: string
          id: string
          relationship_id: string | null
          relationship_type: string
          status: string
          to_user_id: string
        }
        Insert: {
          created_at?: string
          from_user_id: string
          from_user_name: string
          id?: string
          relationship_id?: string | null
          relationship_type: string
          status?: string
          to_user_id: string
        }
        Update: {
          created_at?: string
          from_user_id?: string
          from_user_name?: string
          id?: string
          relationship_id?: string | null
          relationship_type?: string
          status?: string
          to_user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"relationship_requests_from_user_id_fkey","columns":["from_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_from_user_id_fkey","columns":["from_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_from_user_id_fkey","columns":["from_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"own_relationships","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_relationship_id_fkey","columns":["relationship_id"],"isOneToOne":false,"referencedRelation":"relationships","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_to_user_id_fkey","columns":["to_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_to_user_id_fkey","columns":["to_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"relationship_requests_to_user_id_fkey","columns":["to_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      relationships: {
        Row: {
          created_at: string
          end_date: string | null
          id: string
          partner_city: string | null
          partner_date_of_birth_month: number | null
          partner_date_of_birth_year: number | null
          partner_face_photo: string | null
          partner_name: string | null
          partner_phone: string | null
          partner_user_id: string | null
          privacy_level: string | null
          start_date: string | null
          status: string
          type: string
          updated_at: string
          user_id: string
          verified_date: string | null
        }
        Insert: {
          created_at?: string
          end_date?: string | null
          id?: string
          partner_city?: string | null
          partner_date_of_birth_month?: number | null
          partner_date_of_birth_year?: number | null
          partner_face_photo?: string | null
          partner_name?: string | null
          partner_phone?: string | null
          partner_user_id?: string | null
          privacy_level?: string | null
          start_date?: string | null
          status?: string
          type: string
          updated_at?: string
          user_id: string
          verified_date?: string | null
        }
        Update: {
          created_at?: string
          end_date?: string | null
          id?: string
          partner_city?: string | null
          partner_date_of_birth_month?: number | null
          partner_date_of_birth_year?: number | null
          partner_face_photo?: string | null
          partner_name?: string | null
          partner_phone?: string | null
          partner_user_id?: string | null
          privacy_level?: string | null
          start_date?: string | null
          status?: string
          type?: string
          updated_at?: string
          user_id?: string
          verified_date?: string | null
        }
        Relationships: [
          {"foreignKeyName":"relationships_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      reported_content: {
        Row: {
          action_taken: string | null
          content_id: string | null
          content_type: string | null
          created_at: string
          description: string | null
          id: string
          reason: string | null
          reported_user_id: string | null
          reporter_id: string
          reviewed_at: string | null
          reviewed_by: string | null
          snapshot: Json | null
          status: string
        }
        Insert: {
          action_taken?: string | null
          content_id?: string | null
          content_type?: string | null
          created_at?: string
          description?: string | null
          id?: string
          reason?: string | null
          reported_user_id?: string | null
          reporter_id: string
          reviewed_at?: string | null
          reviewed_by?: string | null
          snapshot?: Json | null
          status?: string
        }
        Update: {
          action_taken?: string | null
          content_id?: string | null
          content_type?: string | null
          created_at?: string
          description?: string | null
          id?: string
          reason?: string | null
          reported_user_id?: string | null
          reporter_id?: string
          reviewed_at?: string | null
          reviewed_by?: string | null
          snapshot?: Json | null
          status?: string
        }
        Relationships: [
          {"foreignKeyName":"reported_content_reported_user_id_fkey","columns":["reported_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reported_user_id_fkey","columns":["reported_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reported_user_id_fkey","columns":["reported_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reporter_id_fkey","columns":["reporter_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reporter_id_fkey","columns":["reporter_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reporter_id_fkey","columns":["reporter_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reported_content_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      status_reactions: {
        Row: {
          id: string
          reaction_type: string
          status_id: string
          user_id: string
        }
        Insert: {
          id?: string
          reaction_type: string
          status_id: string
          user_id: string
        }
        Update: {
          id?: string
          reaction_type?: string
          status_id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"status_reactions_status_id_fkey","columns":["status_id"],"isOneToOne":false,"referencedRelation":"statuses","referencedColumns":["id"]},
          {"foreignKeyName":"status_reactions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"status_reactions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"status_reactions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      status_stickers: {
        Row: {
          id: string
          place: number
          position_x: number
          position_y: number
          rotation: number
          scale: number
          status_id: string
          sticker_id: string | null
          sticker_image_url: string
        }
        Insert: {
          id?: string
          place?: number
          position_x?: number
          position_y?: number
          rotation?: number
          scale?: number
          status_id: string
          sticker_id?: string | null
          sticker_image_url: string
        }
        Update: {
          id?: string
          place?: number
          position_x?: number
          position_y?: number
          rotation?: number
          scale?: number
          status_id?: string
          sticker_id?: string | null
          sticker_image_url?: string
        }
        Relationships: [
          {"foreignKeyName":"status_stickers_status_id_fkey","columns":["status_id"],"isOneToOne":false,"referencedRelation":"statuses","referencedColumns":["id"]},
          {"foreignKeyName":"status_stickers_sticker_id_fkey","columns":["sticker_id"],"isOneToOne":false,"referencedRelation":"stickers","referencedColumns":["id"]},
        ]
      }
      status_views: {
        Row: {
          id: string
          status_id: string
          viewed_at: string
          viewer_id: string
        }
        Insert: {
          id?: string
          status_id: string
          viewed_at?: string
          viewer_id: string
        }
        Update: {
          id?: string
          status_id?: string
          viewed_at?: string
          viewer_id?: string
        }
        Relationships: [
          {"foreignKeyName":"status_views_status_id_fkey","columns":["status_id"],"isOneToOne":false,"referencedRelation":"statuses","referencedColumns":["id"]},
          {"foreignKeyName":"status_views_viewer_id_fkey","columns":["viewer_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"status_views_viewer_id_fkey","columns":["viewer_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"status_views_viewer_id_fkey","columns":["viewer_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      status_visibility: {
        Row: {
          allowed_user_id: string
          status_id: string
        }
        Insert: {
          allowed_user_id: string
          status_id: string
        }
        Update: {
          allowed_user_id?: string
          status_id?: string
        }
        Relationships: [
          {"foreignKeyName":"status_visibility_allowed_user_id_fkey","columns":["allowed_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"status_visibility_allowed_user_id_fkey","columns":["allowed_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"status_visibility_allowed_user_id_fkey","columns":["allowed_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"status_visibility_status_id_fkey","columns":["status_id"],"isOneToOne":false,"referencedRelation":"statuses","referencedColumns":["id"]},
        ]
      }
      statuses: {
        Row: {
          archived: boolean
          archived_at: string | null
          background_color: string | null
          background_image_path: string | null
          content_type: string
          created_at: string
          expires_at: string
          id: string
          media_path: string | null
          privacy_level: string
          text_alignment: string
          text_content: string | null
          text_effect: string
          text_position_x: number
          text_position_y: number
          text_style: string
          user_id: string
        }
        Insert: {
          archived?: boolean
          archived_at?: string | null
          background_color?: string | null
          background_image_path?: string | null
          content_type: string
          created_at?: string
          expires_at?: string
          id?: string
          media_path?: string | null
          privacy_level: string
          text_alignment?: string
          text_content?: string | null
          text_effect?: string
          text_position_x?: number
          text_position_y?: number
          text_style?: string
          user_id: string
        }
        Update: {
          archived?: boolean
          archived_at?: string | null
          background_color?: string | null
          background_image_path?: string | null
          content_type?: string
          created_at?: string
          expires_at?: string
          id?: string
          media_path?: string | null
          privacy_level?: string
          text_alignment?: string
          text_content?: string | null
          text_effect?: string
          text_position_x?: number
          text_position_y?: number
          text_style?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"statuses_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"statuses_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"statuses_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      sticker_packs: {
        Row: {
          created_at: string
          created_by: string | null
          description: string | null
          display_order: number
          icon_url: string | null
          id: string
          is_active: boolean
          is_featured: boolean
          name: string
          updated_at: string
        }
        Insert: {
          created_at?: string
          created_by?: string | null
          description?: string | null
          display_order?: number
          icon_url?: string | null
          id?: string
          is_active?: boolean
          is_featured?: boolean
          name: string
          updated_at?: string
        }
        Update: {
          created_at?: string
          created_by?: string | null
          description?: string | null
          display_order?: number
          icon_url?: string | null
          id?: string
          is_active?: boolean
          is_featured?: boolean
          name?: string
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"sticker_packs_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"sticker_packs_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"sticker_packs_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      stickers: {
        Row: {
          created_at: string
          display_order: number
          id: string
          image_url: string
          is_animated: boolean
          name: string
          pack_id: string
          updated_at: string
        }
        Insert: {
          created_at?: string
          display_order?: number
          id?: string
          image_url: string
          is_animated?: boolean
          name: string
          pack_id: string
          updated_at?: string
        }
        Update: {
          created_at?: string
          display_order?: number
          id?: string
          image_url?: string
          is_animated?: boolean
          name?: string
          pack_id?: string
          updated_at?: string
        }
        Relationships: [
          {"foreignKeyName":"stickers_pack_id_fkey","columns":["pack_id"],"isOneToOne":false,"referencedRelation":"sticker_packs","referencedColumns":["id"]},
        ]
      }
      trigger_words: {
        Row: {
          active: boolean
          category: string
          created_at: string
          created_by: string | null
          id: string
          severity: string
          updated_at: string
          word_phrase: string
        }
        Insert: {
          active?: boolean
          category?: string
          created_at?: string
          created_by?: string | null
          id?: string
          severity: string
          updated_at?: string
          word_phrase: string
        }
        Update: {
          active?: boolean
          category?: string
          created_at?: string
          created_by?: string | null
          id?: string
          severity?: string
          updated_at?: string
          word_phrase?: string
        }
        Relationships: [
          {"foreignKeyName":"trigger_words_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"trigger_words_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"trigger_words_created_by_fkey","columns":["created_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_2fa: {
        Row: {
          backup_codes: string[] | null
          enabled: boolean
          last_used_at: string | null
          secret: string | null
          user_id: string
        }
        Insert: {
          backup_codes?: string[] | null
          enabled?: boolean
          last_used_at?: string | null
          secret?: string | null
          user_id: string
        }
        Update: {
          backup_codes?: string[] | null
          enabled?: boolean
          last_used_at?: string | null
          secret?: string | null
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"user_2fa_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_2fa_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_2fa_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_dating_badges: {
        Row: {
          badge_type: string
          earned_at: string
          id: string
          user_id: string
        }
        Insert: {
          badge_type: string
          earned_at?: string
          id?: string
          user_id: string
        }
        Update: {
          badge_type?: string
          earned_at?: string
          id?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"user_dating_badges_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_dating_badges_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_dating_badges_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_legal_acceptances: {
        Row: {
          accepted_at: string
          context: string
          document_id: string
          document_title: string | null
          document_version: string
          user_id: string
        }
        Insert: {
          accepted_at?: string
          context: string
          document_id: string
          document_title?: string | null
          document_version: string
          user_id: string
        }
        Update: {
          accepted_at?: string
          context?: string
          document_id?: string
          document_title?: string | null
          document_version?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"user_legal_acceptances_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_legal_acceptances_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_legal_acceptances_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_onboarding_data: {
        Row: {
          ai_explanation_viewed: boolean
          completed_at: string | null
          consent_given: boolean
          consent_given_at: string | null
          has_completed_onboarding: boolean
          location_provided: string | null
          onboarding_version: string | null
          user_id: string
        }
        Insert: {
          ai_explanation_viewed?: boolean
          completed_at?: string | null
          consent_given?: boolean
          consent_given_at?: string | null
          has_completed_onboarding?: boolean
          location_provided?: string | null
          onboarding_version?: string | null
          user_id: string
        }
        Update: {
          ai_explanation_viewed?: boolean
          completed_at?: string | null
          consent_given?: boolean
          consent_given_at?: string | null
          has_completed_onboarding?: boolean
          location_provided?: string | null
          onboarding_version?: string | null
          user_id?: string
        }
        Relationships: []
      }
      user_restrictions: {
        Row: {
          expires_at: string | null
          id: string
          is_active: boolean
          reason: string | null
          report_id: string | null
          restricted_at: string
          restricted_by: string | null
          restricted_feature: string
          user_id: string
        }
        Insert: {
          expires_at?: string | null
          id?: string
          is_active?: boolean
          reason?: string | null
          report_id?: string | null
          restricted_at?: string
          restricted_by?: string | null
          restricted_feature: string
          user_id: string
        }
        Update: {
          expires_at?: string | null
          id?: string
          is_active?: boolean
          reason?: string | null
          report_id?: string | null
          restricted_at?: string
          restricted_by?: string | null
          restricted_feature?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"user_restrictions_report_id_fkey","columns":["report_id"],"isOneToOne":false,"referencedRelation":"reported_content","referencedColumns":["id"]},
          {"foreignKeyName":"user_restrictions_restricted_by_fkey","columns":["restricted_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_restrictions_restricted_by_fkey","columns":["restricted_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_restrictions_restricted_by_fkey","columns":["restricted_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"user_restrictions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_restrictions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_restrictions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_sessions: {
        Row: {
          auth_session_id: string | null
          created_at: string
          device_info: string | null
          id: string
          is_active: boolean
          last_active: string
          session_token: string
          user_id: string
        }
        Insert: {
          auth_session_id?: string | null
          created_at?: string
          device_info?: string | null
          id?: string
          is_active?: boolean
          last_active?: string
          session_token: string
          user_id?: string
        }
        Update: {
          auth_session_id?: string | null
          created_at?: string
          device_info?: string | null
          id?: string
          is_active?: boolean
          last_active?: string
          session_token?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"user_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_settings: {
        Row: {
          language: string | null
          notification_settings: Json | null
          privacy_settings: Json | null
          theme_preference: string | null
          time_zone: string | null
          user_id: string
          visual_theme: string | null
        }
        Insert: {
          language?: string | null
          notification_settings?: Json | null
          privacy_settings?: Json | null
          theme_preference?: string | null
          time_zone?: string | null
          user_id: string
          visual_theme?: string | null
        }
        Update: {
          language?: string | null
          notification_settings?: Json | null
          privacy_settings?: Json | null
          theme_preference?: string | null
          time_zone?: string | null
          user_id?: string
          visual_theme?: string | null
        }
        Relationships: [
          {"foreignKeyName":"user_settings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_settings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_settings_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      user_status: {
        Row: {
          custom_status_text: string | null
          last_active_at: string | null
          last_seen_visibility: string
          status_type: string
          status_visibility: string
          updated_at: string
          user_id: string
        }
        Insert: {
          custom_status_text?: string | null
          last_active_at?: string | null
          last_seen_visibility?: string
          status_type?: string
          status_visibility?: string
          updated_at?: string
          user_id: string
        }
        Update: {
          custom_status_text?: string | null
          last_active_at?: string | null
          last_seen_visibility?: string
          status_type?: string
          status_visibility?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"user_status_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"user_status_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"user_status_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      users: {
        Row: {
          ban_reason: string | null
          banned_at: string | null
          banned_by: string | null
          created_at: string
          date_of_birth: string | null
          email: string
          email_verified: boolean
          full_name: string
          gender: string | null
          id: string
          id_verified: boolean
          is_sample_user: boolean
          phone_number: string
          phone_verified: boolean
          profile_picture: string | null
          referred_by_code: string | null
          role: string
          username: string | null
        }
        Insert: {
          ban_reason?: string | null
          banned_at?: string | null
          banned_by?: string | null
          created_at?: string
          date_of_birth?: string | null
          email?: string
          email_verified?: boolean
          full_name?: string
          gender?: string | null
          id: string
          id_verified?: boolean
          is_sample_user?: boolean
          phone_number?: string
          phone_verified?: boolean
          profile_picture?: string | null
          referred_by_code?: string | null
          role?: string
          username?: string | null
        }
        Update: {
          ban_reason?: string | null
          banned_at?: string | null
          banned_by?: string | null
          created_at?: string
          date_of_birth?: string | null
          email?: string
          email_verified?: boolean
          full_name?: string
          gender?: string | null
          id?: string
          id_verified?: boolean
          is_sample_user?: boolean
          phone_number?: string
          phone_verified?: boolean
          profile_picture?: string | null
          referred_by_code?: string | null
          role?: string
          username?: string | null
        }
        Relationships: [
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      verification_codes: {
        Row: {
          code: string
          created_at: string
          email: string | null
          expires_at: string
          id: string
          is_last_of_day: boolean
          phone_number: string | null
          used: boolean
          user_id: string
          verification_type: string
          wrong_tries: number
        }
        Insert: {
          code: string
          created_at?: string
          email?: string | null
          expires_at?: string
          id?: string
          is_last_of_day?: boolean
          phone_number?: string | null
          used?: boolean
          user_id: string
          verification_type: string
          wrong_tries?: number
        }
        Update: {
          code?: string
          created_at?: string
          email?: string | null
          expires_at?: string
          id?: string
          is_last_of_day?: boolean
          phone_number?: string | null
          used?: boolean
          user_id?: string
          verification_type?: string
          wrong_tries?: number
        }
        Relationships: [
          {"foreignKeyName":"verification_codes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"verification_codes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"verification_codes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      verification_documents: {
        Row: {
          created_at: string
          document_type: string
          document_url: string
          id: string
          rejection_reason: string | null
          reviewed_at: string | null
          reviewed_by: string | null
          status: string
          submitted_at: string
          user_id: string
        }
        Insert: {
          created_at?: string
          document_type: string
          document_url: string
          id?: string
          rejection_reason?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          status?: string
          submitted_at?: string
          user_id: string
        }
        Update: {
          created_at?: string
          document_type?: string
          document_url?: string
          id?: string
          rejection_reason?: string | null
          reviewed_at?: string | null
          reviewed_by?: string | null
          status?: string
          submitted_at?: string
          user_id?: string
        }
        Relationships: [
          {"foreignKeyName":"verification_documents_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"verification_documents_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"verification_documents_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"verification_documents_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"verification_documents_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"verification_documents_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      verification_service_configs: {
        Row: {
          config: Json
          credential_stored: boolean
          enabled: boolean
          provider: string
          service_type: string
          updated_at: string | null
        }
        Insert: {
          config?: Json
          credential_stored?: boolean
          enabled?: boolean
          provider: string
          service_type: string
          updated_at?: string | null
        }
        Update: {
          config?: Json
          credential_stored?: boolean
          enabled?: boolean
          provider?: string
          service_type?: string
          updated_at?: string | null
        }
        Relationships: []
      }
      warning_templates: {
        Row: {
          active: boolean
          created_at: string
          description: string | null
          id: string
          in_chat_warning_template: string | null
          message_template: string
          severity: string
          title_template: string
          updated_at: string
        }
        Insert: {
          active?: boolean
          created_at?: string
          description?: string | null
          id?: string
          in_chat_warning_template?: string | null
          message_template: string
          severity: string
          title_template: string
          updated_at?: string
        }
        Update: {
          active?: boolean
          created_at?: string
          description?: string | null
          id?: string
          in_chat_warning_template?: string | null
          message_template?: string
          severity?: string
          title_template?: string
          updated_at?: string
        }
        Relationships: []
      }
    }
    Views: {
      accounts: {
        Row: {
          ban_reason: string | null
          banned_at: string | null
          banned_by: string | null
          created_at: string
          date_of_birth: string | null
          email: string
          email_verified: boolean
          full_name: string
          gender: string | null
          id: string
          id_verified: boolean
          is_sample_user: boolean
          phone_number: string
          phone_verified: boolean
          profile_picture: string | null
          referred_by_code: string | null
          role: string
          username: string | null
        }
        Relationships: [
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      feed_comments: {
        Row: {
          author_name: string | null
          author_picture: string | null
          content: string
          created_at: string
          id: string
          like_count: number
          liked: boolean | null
          message_type: string
          parent_comment_id: string | null
          post_id: string
          reply_count: number | null
          sticker_id: string | null
          sticker_image_url: string | null
          user_id: string
        }
        Relationships: [
          {"foreignKeyName":"comment_likes_comment_id_fkey","columns":["comment_id"],"isOneToOne":false,"referencedRelation":"comments","referencedColumns":["id"]},
          {"foreignKeyName":"comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      feed_posts: {
        Row: {
          author_name: string | null
          author_picture: string | null
          comment_count: number
          content: string | null
          created_at: string
          id: string
          like_count: number
          liked: boolean | null
          media_type: string | null
          media_urls: string[] | null
          moderation_reason: string | null
          moderation_status: string
          user_id: string
        }
        Relationships: [
          {"foreignKeyName":"post_likes_post_id_fkey","columns":["post_id"],"isOneToOne":false,"referencedRelation":"posts","referencedColumns":["id"]},
          {"foreignKeyName":"post_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"post_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"post_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      feed_reel_comments: {
        Row: {
          author_name: string | null
          author_picture: string | null
          content: string
          created_at: string
          id: string
          like_count: number
          liked: boolean | null
          message_type: string
          parent_comment_id: string | null
          reel_id: string
          reply_count: number | null
          sticker_id: string | null
          sticker_image_url: string | null
          user_id: string
        }
        Relationships: [
          {"foreignKeyName":"reel_comment_likes_comment_id_fkey","columns":["comment_id"],"isOneToOne":false,"referencedRelation":"reel_comments","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reel_comment_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      feed_reels: {
        Row: {
          author_name: string | null
          author_picture: string | null
          caption: string | null
          comment_count: number
          created_at: string
          id: string
          like_count: number
          liked: boolean | null
          moderation_reason: string | null
          moderation_status: string
          thumbnail_url: string | null
          user_id: string
          video_url: string
          view_count: number
        }
        Relationships: [
          {"foreignKeyName":"reel_likes_reel_id_fkey","columns":["reel_id"],"isOneToOne":false,"referencedRelation":"reels","referencedColumns":["id"]},
          {"foreignKeyName":"reel_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"reel_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"reel_likes_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      member_addresses: {
        Row: {
          email: string
          full_name: string
          id: string
        }
        Relationships: [
          {"foreignKeyName":"professional_applications_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_reviewed_by_fkey","columns":["reviewed_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_applications_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      member_conversations: {
        Row: {
          as_professional: boolean | null
          created_at: string
          id: string
          messages: Json | null
          newest_at: string | null
          participant_ids: string[]
          people: Json | null
          with_assistant: boolean | null
        }
        Relationships: [
          {"foreignKeyName":"messages_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"messages_receiver_id_fkey","columns":["receiver_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"messages_receiver_id_fkey","columns":["receiver_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"messages_receiver_id_fkey","columns":["receiver_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sender_id_fkey","columns":["sender_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sender_id_fkey","columns":["sender_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sender_id_fkey","columns":["sender_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"messages_sticker_id_fkey","columns":["sticker_id"],"isOneToOne":false,"referencedRelation":"stickers","referencedColumns":["id"]},
        ]
      }
      own_dating_matches: {
        Row: {
          id: string
          matched_at: string
          matched_user: Json | null
        }
        Relationships: [
          {"foreignKeyName":"dating_matches_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user1_id_fkey","columns":["user1_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_matches_user2_id_fkey","columns":["user2_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      own_relationships: {
        Row: {
          created_at: string
          end_date: string | null
          id: string
          partner_city: string | null
          partner_date_of_birth_month: number | null
          partner_date_of_birth_year: number | null
          partner_face_photo: string | null
          partner_name: string | null
          partner_phone: string | null
          partner_user_id: string | null
          privacy_level: string | null
          start_date: string | null
          status: string
          type: string
          updated_at: string
          user_id: string
          verified_date: string | null
        }
        Relationships: [
          {"foreignKeyName":"relationships_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_partner_user_id_fkey","columns":["partner_user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"relationships_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      received_dating_likes: {
        Row: {
          created_at: string
          id: string
          is_super_like: boolean
          liker: Json | null
        }
        Relationships: [
          {"foreignKeyName":"dating_likes_liked_id_fkey","columns":["liked_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liked_id_fkey","columns":["liked_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liked_id_fkey","columns":["liked_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liker_id_fkey","columns":["liker_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liker_id_fkey","columns":["liker_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"dating_likes_liker_id_fkey","columns":["liker_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      session_details: {
        Row: {
          ai_summary: string | null
          booking_fee_amount: number | null
          booking_fee_currency: string | null
          booking_notes: string | null
          conversation_id: string | null
          created_at: string
          ended_by: string | null
          ended_reason: string | null
          escalation_level: number
          id: string
          location_address: string | null
          location_notes: string | null
          location_type: string | null
          others_time_zone: string | null
          professional_ended_at: string | null
          professional_id: string | null
          professional_joined_at: string | null
          reschedule_reason: string | null
          role_id: string | null
          scheduled_date: string | null
          scheduled_duration_minutes: number | null
          session_type: string
          status: string
          user_id: string | null
        }
        Relationships: [
          {"foreignKeyName":"professional_sessions_conversation_id_fkey","columns":["conversation_id"],"isOneToOne":false,"referencedRelation":"conversations","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"professional_profiles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_professional_id_fkey","columns":["professional_id"],"isOneToOne":false,"referencedRelation":"session_professionals","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_rescheduled_from_session_id_fkey","columns":["rescheduled_from_session_id"],"isOneToOne":false,"referencedRelation":"professional_sessions","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_sessions_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
      session_professionals: {
        Row: {
          full_name: string
          id: string
          user_id: string
        }
        Relationships: [
          {"foreignKeyName":"professional_profiles_approved_by_fkey","columns":["approved_by"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_approved_by_fkey","columns":["approved_by"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_approved_by_fkey","columns":["approved_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_role_id_fkey","columns":["role_id"],"isOneToOne":false,"referencedRelation":"professional_roles","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"accounts","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"member_addresses","referencedColumns":["id"]},
          {"foreignKeyName":"professional_profiles_user_id_fkey","columns":["user_id"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
    }
    Functions: {
      accept_live_help: { Args: { p_id: string }; Returns: undefined }
      accept_relationship_request: { Args: { request: string }; Returns: undefined }
      ad_standing: { Args: { of_ads: string[] }; Returns: { advertisement_id: string; by_staff: boolean; seen: number }[] }
      ad_totals: { Args: never; Returns: { ads: number; active: number; impressions: number }[] }
      add_dating_photo: { Args: { url: string }; Returns: Database['public']['Tables']['dating_photos']['Row'] }
      answer_escalation: { Args: { p_id: string; p_accept: boolean }; Returns: undefined }
      apply_as_professional: { Args: { p_role_id: string; p_details: Json }; Returns: string }
      approve_identity_document: { Args: { document: string; seen?: string | null }; Returns: undefined }
      approve_professional: { Args: { p_id: string; p_seen_at: string }; Returns: undefined }
      approve_professional_application: { Args: { p_id: string; p_notes?: string | null }; Returns: undefined }
      archive_status: { Args: { status: string }; Returns: undefined }
      ban_member: { Args: { member: string }; Returns: undefined }
      book_professional: { Args: { p_id: string; p_professional_id: string; p_role_id: string; p_start: string; p_minutes: number; p_location_type: string; p_address?: string | null; p_location_notes?: string | null; p_notes?: string | null; p_conversation_id?: string | null }; Returns: string }
      boost_dating_profile: { Args: never; Returns: Database['public']['Tables']['dating_usage_tracking']['Row'] }
      cancel_booking: { Args: { p_id: string }; Returns: undefined }
      cancel_date_request: { Args: { request: string }; Returns: undefined }
      cancel_live_help: { Args: { p_id: string; p_reschedule?: string | null }; Returns: undefined }
      check_my_live_help: { Args: never; Returns: undefined }
      check_verification_code: { Args: { verification_type: string; destination: string; code: string }; Returns: boolean }
      complete_booking: { Args: { p_id: string }; Returns: undefined }
      compute_ad_spend: { Args: never; Returns: { advertisement_id: string; competitors: number; bid_multiplier: number; effective_cpm: number; effective_cpc: number; effective_cpe: number; spend: number }[] }
      confirm_booking: { Args: { p_id: string; p_seen_start?: string | null }; Returns: undefined }
      confirm_relationship_end: { Args: { dispute: string }; Returns: string }
      correct_date_of_birth: { Args: { member: string; born: string }; Returns: undefined }
      count_ai_request: { Args: { member: string; kind: string; most: number }; Returns: string }
      count_face_request: { Args: { member: string }; Returns: boolean }
      count_legal_acceptances: { Args: never; Returns: { document_id: string; acceptances: number }[] }
      create_ai_user: { Args: never; Returns: string }
      create_date_request: { Args: { recipient: string; details: Json; new_id?: string | null }; Returns: Database['public']['Tables']['dating_date_requests']['Row'] }
      create_notification: { Args: { p_user_id: string; p_type: string; p_title: string; p_message: string; p_data?: Json | null }; Returns: string }
      create_status: { Args: { story: Json; stickers?: Json | null; allowed?: string[] | null; new_id?: string | null }; Returns: Database['public']['Tables']['statuses']['Row'] }
      dating_compatibility: { Args: { member: string }; Returns: number }
      decide_appeal: { Args: { appeal: string; approved: boolean; response?: string | null }; Returns: undefined }
      decide_relationship_end: { Args: { dispute: string; approved: boolean }; Returns: undefined }
      decide_report: { Args: { report: string; decision: string; features?: string[] | null; delete_content?: boolean | null }; Returns: undefined }
      decline_live_help: { Args: { p_id: string }; Returns: undefined }
      decrement_professional_session_count: { Args: { prof_id: string }; Returns: undefined }
      delete_conversation: { Args: { p_id: string }; Returns: undefined }
      delete_dating_profile: { Args: { member?: string | null }; Returns: undefined }
      delete_member: { Args: { member: string }; Returns: undefined }
      delete_professional_profile: { Args: { p_id: string }; Returns: undefined }
      delete_sample_members: { Args: never; Returns: number }
      delete_user_account: { Args: never; Returns: undefined }
      discover_dating_profiles: { Args: { min_age?: number | null; max_age?: number | null; max_distance?: number | null; city?: string | null; country?: string | null; latitude?: number | null; longitude?: number | null; wanted?: string | null; include_passed?: boolean | null; held?: string[] | null }; Returns: Json }
      effective_professional_status: { Args: { p_preference: string }; Returns: { status: string; is_automatic: boolean; source: string }[] }
      end_live_help: { Args: { p_id: string }; Returns: undefined }
      enforce_quiet_hours: { Args: never; Returns: undefined }
      find_accounts: { Args: { search: string; at_most: number; last_created_at?: string | null; last_id?: string | null }; Returns: { id: string; full_name: string; email: string; phone_number: string; profile_picture: string; role: string; phone_verified: boolean; email_verified: boolean; id_verified: boolean; created_at: string; banned_at: string }[] }
      find_dating_pairs: { Args: { kind: string; search: string; at_most?: number | null }; Returns: string[] }
      find_dating_profiles: { Args: { search: string; at_most?: number | null }; Returns: string[] }
      find_professionals: { Args: { p_role_id?: string | null; p_online_only?: boolean | null; p_excluded_id?: string | null; p_min_rating?: number | null; p_location?: string | null; p_limit?: number | null }; Returns: { profile: Json; role: Json; status: string; session_count: number; match_score: number; match_reasons: string[] }[] }
      find_relationships: { Args: { search: string; at_most: number; only_status?: string | null; last_created_at?: string | null; last_id?: string | null }; Returns: Database['public']['Tables']['relationships']['Row'][] }
      finish_password_reset: { Args: { p_member: string; p_signed_in?: string | null }; Returns: undefined }
      finish_sample_member: { Args: { member: string; picture: string; profile: Json }; Returns: boolean }
      get_app_settings: { Args: never; Returns: Json }
      get_assistant_prompt: { Args: { member: string }; Returns: string }
      get_bookable_professional: { Args: { p_id: string }; Returns: { profile: Json; role: Json }[] }
      get_dating_profile: { Args: { member?: string | null }; Returns: Json }
      get_face_photo: { Args: { relationship: string; member: string }; Returns: string }
      get_faces_for_search: { Args: { searcher: string }; Returns: Json }
      get_member_relationship: { Args: { member: string }; Returns: { id: string; user_id: string; partner_user_id: string; partner_name: string; type: string; status: string; start_date: string; verified_date: string }[] }
      get_profile: { Args: { member: string }; Returns: { id: string; full_name: string; profile_picture: string; phone_verified: boolean; email_verified: boolean; id_verified: boolean; post_count: number; follower_count: number; following_count: number }[] }
      get_prompt_record: { Args: never; Returns: Json }
      get_relationships_for_face_search: { Args: { searcher: string; found: string[] }; Returns: { relationship_id: string; partner_name: string; partner_phone: string; partner_user_id: string; relationship_type: string; relationship_status: string; user_id: string; user_name: string; user_phone: string; face_photo_url: string }[] }
      get_verification_service: { Args: { service: string }; Returns: Json }
      increment_professional_session_count: { Args: { prof_id: string }; Returns: undefined }
      insert_user_legal_acceptance: { Args: { p_user_id: string; p_document_id: string; p_document_version: string; p_context: string }; Returns: undefined }
      is_own_picture: { Args: { member: string; address: string }; Returns: boolean }
      lift_restriction: { Args: { restriction: string }; Returns: undefined }
      like_dating_profile: { Args: { member: string; super_like?: boolean | null }; Returns: Json }
      link_relationships_by_phone: { Args: never; Returns: undefined }
      make_verification_code: { Args: { member: string; verification_type: string; destination: string }; Returns: { code: string; sent_to: string }[] }
      may_compare_faces: { Args: { member: string; faces: string[] }; Returns: boolean }
      missing_push_settings: { Args: never; Returns: string[] }
      moderate_dating_profile: { Args: { profile: string; decision: string; seen?: string | null; reason?: string | null }; Returns: Database['public']['Tables']['dating_profiles']['Row'] }
      moderate_professional_review: { Args: { p_id: string; p_status: string; p_reason?: string | null }; Returns: undefined }
      open_confirmation_link: { Args: { p_token_hash: string; p_signed_in?: string | null; p_is_own?: boolean | null }; Returns: string }
      open_conversation: { Args: { other_id: string }; Returns: string }
      platform_counts: { Args: never; Returns: { users: number; verified_users: number; relationships: number; verified_relationships: number; posts: number; reels: number; messages: number }[] }
      post_threads: { Args: { of_posts: string[]; before?: string | null }; Returns: Json }
      presence_of: { Args: { member_ids: string[] }; Returns: { user_id: string; status_type: string; custom_status_text: string; last_active_at: string; status_visibility: string; last_seen_visibility: string; updated_at: string }[] }
      professional_figures: { Args: { p_since?: string | null }; Returns: { total_sessions: number; active_sessions: number; completed_sessions: number; average_minutes: number; total_professionals: number; active_professionals: number; total_escalations: number; average_rating: number; total_reviews: number }[] }
      react_to_status: { Args: { status: string; reaction: string }; Returns: undefined }
      received_reviews: { Args: never; Returns: { id: string; rating: number; review_text: string; is_anonymous: boolean; reviewer_name: string; reviewer_picture: string; session_date: string }[] }
      reel_threads: { Args: { of_reels: string[]; before?: string | null }; Returns: Json }
      register_relationship: { Args: { name: string; phone: string; relationship_type: string; partner?: string | null; face_photo?: string | null; birth_month?: number | null; birth_year?: number | null; city?: string | null; new_id?: string | null }; Returns: Database['public']['Tables']['relationships']['Row'] }
      reject_identity_document: { Args: { document: string; reason: string; seen?: string | null }; Returns: undefined }
      reject_professional_application: { Args: { p_id: string; p_reason?: string | null; p_notes?: string | null }; Returns: undefined }
      reject_relationship_end: { Args: { dispute: string }; Returns: undefined }
      reject_relationship_request: { Args: { request: string }; Returns: undefined }
      report_false_relationship: { Args: { relationship: string; reason?: string | null; evidence?: string[] | null }; Returns: Database['public']['Tables']['false_relationship_reports']['Row'] }
      request_account_mail: { Args: { p_purpose: string; p_email: string; p_origin: string; p_token_hash: string; p_valid_minutes: number; p_most_for_email: number; p_most_for_origin: number; p_automatic?: boolean | null }; Returns: string }
      request_live_help: { Args: { p_id: string; p_conversation_id: string; p_professional_id: string; p_role_id: string; p_summary: string; p_consent: boolean; p_emergency_advice?: string | null }; Returns: undefined }
      request_relationship_end: { Args: { relationship: string; reason?: string | null; new_id?: string | null }; Returns: Database['public']['Tables']['disputes']['Row'] }
      request_session_address: { Args: { p_id: string; p_note?: string | null }; Returns: undefined }
      reschedule_booking: { Args: { p_id: string; p_start: string; p_reason?: string | null }; Returns: undefined }
      resolve_false_relationship_report: { Args: { report: string; verdict: string; note?: string | null; end_relationship?: boolean | null }; Returns: undefined }
      respond_to_date_request: { Args: { request: string; answer: string; seen?: string | null }; Returns: Database['public']['Tables']['dating_date_requests']['Row'] }
      resubmit_professional_profile: { Args: { p_role_id: string; p_details: Json }; Returns: undefined }
      review_prompt_suggestion: { Args: { suggestion: string; approve: boolean; rollout?: number | null }; Returns: undefined }
      running_ads: { Args: never; Returns: Database['public']['Tables']['advertisements']['Row'][] }
      save_professional_availability: { Args: { p_status: string; p_online: boolean; p_in_person: boolean; p_max_sessions: number; p_quiet_start?: string | null; p_quiet_end?: string | null; p_timezone?: string | null; p_rate?: number | null; p_currency?: string | null; p_unit?: string | null }; Returns: undefined }
      search_users: { Args: { search_query: string }; Returns: { id: string; full_name: string; username: string; email: string; phone_number: string; profile_picture: string; role: string; phone_verified: boolean; email_verified: boolean; id_verified: boolean; relationship_type: string; relationship_status: string; partner_name: string; partner_phone: string; partner_user_id: string }[] }
      send_ai_message: { Args: { p_conversation_id: string; p_receiver_id: string; p_content: string; p_message_type?: string | null; p_media_url?: string | null; p_document_url?: string | null; p_document_name?: string | null; p_sticker_id?: string | null; p_status_id?: string | null; p_status_preview_url?: string | null }; Returns: string }
      set_professional_service: { Args: { p_id: string; p_is_active: boolean }; Returns: undefined }
      set_status_audience: { Args: { status: string; level: string; allowed?: string[] | null }; Returns: undefined }
      set_up_two_factor: { Args: { secret: string; backup_codes: string[] }; Returns: undefined }
      settle_pushes: { Args: { p_tickets: Json; p_gone: string[] }; Returns: undefined }
      signed_in_member: { Args: never; Returns: string }
      staff_delete_relationship: { Args: { relationship: string }; Returns: undefined }
      staff_end_relationship: { Args: { relationship: string }; Returns: undefined }
      staff_request_relationship_end: { Args: { relationship: string }; Returns: Database['public']['Tables']['disputes']['Row'] }
      staff_verify_relationship: { Args: { relationship: string; seen?: string | null }; Returns: undefined }
      status_feed: { Args: { among_contacts?: boolean | null; held?: string[] | null; page_size?: number | null }; Returns: { user_id: string; user_name: string; user_avatar: string; latest_status: Json; has_unviewed: boolean }[] }
      stay_online: { Args: never; Returns: string }
      store_face: { Args: { relationship: string; photo: string; face: string; service_type: string }; Returns: boolean }
      submit_ad_payment: { Args: { ad: string; method: string; proof: string; reference?: string | null; new_id?: string | null }; Returns: Database['public']['Tables']['payment_submissions']['Row'] }
      suspend_professional: { Args: { p_id: string }; Returns: undefined }
      switch_off_two_factor: { Args: never; Returns: undefined }
      take_reset_token: { Args: { p_token_hash: string }; Returns: string }
      unban_member: { Args: { member: string; seen?: string | null }; Returns: undefined }
      unmatch_dating_member: { Args: { match: string }; Returns: undefined }
      update_ai_learnings: { Args: { p_user_id: string; p_communication_style?: string | null; p_preferred_topics?: string[] | null; p_interests?: string[] | null; p_goals?: string[] | null; p_relationship_status?: string | null; p_concerns?: string[] | null; p_response_preferences?: Json | null; p_conversation_patterns?: Json | null; p_satisfaction_score?: number | null; p_ai_notes?: string | null }; Returns: undefined }
      update_date_request: { Args: { request: string; details: Json }; Returns: Database['public']['Tables']['dating_date_requests']['Row'] }
      verify_ad_payment: { Args: { submission: string; verdict: string; reason?: string | null; seen?: string | null }; Returns: Database['public']['Tables']['payment_submissions']['Row'] }
      verify_two_factor: { Args: { code: string }; Returns: boolean }
      view_status: { Args: { status: string }; Returns: undefined }
      why_professional_cannot_accept: { Args: { p_id: string }; Returns: string }
      withdraw_registration: { Args: { relationship: string }; Returns: undefined }
      withdraw_relationship_end: { Args: { dispute: string }; Returns: undefined }
    }
    Enums: { [_ in never]: never }
    CompositeTypes: { [_ in never]: never }
  }
}

export type Row<Name extends keyof Database['public']['Tables']> = Database['public']['Tables'][Name]['Row']
