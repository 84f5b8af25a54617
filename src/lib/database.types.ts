// Written by `npm run types` from the migrations. Don't edit.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[]

export type Database = {
  __InternalSupabase: { PostgrestVersion: '12' }
  public: {
    Tables: {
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
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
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
          {"foreignKeyName":"users_banned_by_fkey","columns":["banned_by"],"isOneToOne":false,"referencedRelation":"users","referencedColumns":["id"]},
        ]
      }
    }
    Functions: {

    }
    Enums: { [_ in never]: never }
    CompositeTypes: { [_ in never]: never }
  }
}

export type Row<Name extends keyof Database['public']['Tables']> = Database['public']['Tables'][Name]['Row']
