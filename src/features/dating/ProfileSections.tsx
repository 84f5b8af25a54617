/*
 * Lays out a dating profile as a run of titled cards: texts, tags, facts, prompts and badges. A
 * card with nothing to show is left out with its title, so a sparse profile gives a short page.
 * TextCard, TagsCard and FactsCard make that check themselves and can be listed without
 * conditions, while prompts, intention and badges are checked in place. The badges are fetched by
 * the member's id; the rest comes from the profile passed in.
 */
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { asSentence, inTitleCase } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { getUserBadges } from './compatibility'
import type { DatingProfile } from './datingProfiles'

/**
 * Keyed by the stored weekend_style. A style that is not listed finds no icon, and its fact is
 * shown without one.
 */
const weekendIcons: Record<string, IconName> = {
  homebody: 'home-outline',
  out_with_friends: 'people-outline',
  church_faith: 'business-outline',
  side_hustling: 'briefcase-outline',
  exploring: 'image-outline',
}

/**
 * Keyed by badge_type. A type that is not listed still gets its badge, titled from the type
 * itself, only without an icon.
 */
const badgeIcons: Record<string, IconName> = {
  verified: 'checkmark-circle-outline',
  good_conversationalist: 'chatbubble-outline',
  replies_fast: 'time-outline',
  respectful_member: 'shield-checkmark-outline',
}

interface Fact {
  label: string
  /**
   * Worded for display by the caller. FactsCard drops null, undefined and empty values, so callers
   * can list a field without checking it first.
   */
  value: string | null | undefined
  /**
   * Undefined is allowed outright because a lookup in weekendIcons may find nothing.
   */
  icon?: IconName | undefined
}

/** What a member tells about themselves; only what they filled in. */
export function ProfileSections({ profile }: { profile: DatingProfile }) {
  // The stored codes are put into words only where they are set: `mood && asSentence(mood)` passes
  // a null on untouched, and FactsCard then leaves that fact out.
  const { user_id, mood, weekend_style, kids, smoke, drink } = profile
  // The empty default keeps the badges card away while the query loads or when it fails, and the
  // other cards do not wait for it.
  const { data: badges = [] } = useQuery({
    queryKey: ['dating badges', user_id],
    // The id is part of the key too, so the badges of different members are cached apart.
    queryFn: () => getUserBadges(user_id),
  })
  // An answer of nothing but spaces counts as unanswered. Trimming serves only the test; the
  // answer is shown as it was written.
  const said = profile.prompts?.filter(({ answer }) => answer.trim()) ?? []

  return (
    <>
      <TextCard title="About" text={profile.bio} />
      <TextCard title="What Makes Me Different 🔥" text={profile.what_makes_me_different} />
      <TagsCard title="Values ❤️" tags={profile.values} icon="heart" />
      <FactsCard
        title="Vibe & Lifestyle"
        facts={[
          { label: 'Mood', value: mood && asSentence(mood), icon: 'happy-outline' },
          {
            label: 'Weekend',
            value: weekend_style && inTitleCase(weekend_style),
            icon: weekendIcons[weekend_style ?? ''],
          },
        ]}
      />
      <TextCard title="Daily Question ✍🏽" text={profile.daily_question_answer} />
      {said.length > 0 && (
        <Card title="Prompts / Short Questions ✍🏽">
          {said.map(({ question, answer }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two prompts can ask the same
            <View key={place} style={styles.prompt}>
              <Text variant="label" color="secondary">
                {question}
              </Text>
              <Text>{answer}</Text>
            </View>
          ))}
        </Card>
      )}
      <TextCard title="What I'm Looking For 💬" text={profile.what_im_looking_for} />
      {profile.intention_tag && (
        <Card title="Intention 🔒">
          <Badge title={`Here for: ${asSentence(profile.intention_tag)}`} tone="primary" />
        </Card>
      )}
      <FactsCard
        title="Local Flavor 🌍"
        facts={[
          { label: 'Favorite Food', value: profile.local_food },
          { label: 'Favorite Slang', value: profile.local_slang },
          { label: 'Favorite Spot', value: profile.local_spot },
        ]}
      />
      <FactsCard
        title="Lifestyle"
        facts={[
          { label: 'Kids', value: kids && inTitleCase(kids), icon: 'people-outline' },
          { label: 'Work', value: profile.work, icon: 'briefcase-outline' },
          { label: 'Smoke', value: smoke && asSentence(smoke) },
          { label: 'Drink', value: drink && asSentence(drink), icon: 'cafe-outline' },
        ]}
      />
      {badges.length > 0 && (
        <Card title="Badges 🏆">
          <View style={styles.tags}>
            {badges.map(({ id, badge_type }) => {
              // Spread in only when found, which leaves the `icon` prop out altogether instead of
              // passing undefined.
              const icon = badgeIcons[badge_type]
              return <Badge key={id} title={inTitleCase(badge_type)} tone="primary" {...(icon && { icon })} />
            })}
          </View>
        </Card>
      )}
      <FactsCard
        title="Basic Info"
        facts={[
          { label: 'Age', value: profile.age?.toString(), icon: 'calendar-outline' },
          { label: 'Location', value: profile.location_city, icon: 'location-outline' },
          { label: 'Looking for', value: profile.relationship_goals?.join(', '), icon: 'heart-outline' },
        ]}
      />
      <TagsCard title="Interests" tags={profile.interests} />
    </>
  )
}

/**
 * A null text makes the whole expression null, which React draws as nothing, so the title goes
 * with it.
 */
const TextCard = ({ title, text }: { title: string; text: string | null }) =>
  text && (
    <Card title={title}>
      <Text>{text}</Text>
    </Card>
  )

interface TagsProps {
  title: string
  tags: string[] | null
  icon?: IconName
}

/**
 * `?.length` covers null and the empty list in one test. The tag itself is the key, so the tags of
 * one list need to differ.
 */
const TagsCard = ({ title, tags, icon }: TagsProps): ReactNode =>
  tags?.length ? (
    <Card title={title}>
      <View style={styles.tags}>
        {tags.map(tag => (
          <Badge key={tag} title={tag} tone="primary" {...(icon && { icon })} />
        ))}
      </View>
    </Card>
  ) : null

function FactsCard({ title, facts }: { title: string; facts: Fact[] }) {
  const { tones } = useTheme()
  // Filtered before anything is drawn, because the card has to go when no fact is left. With kids
  // null and work 'Nurse', the one tile is Work. The label serves as key, so it must be unique
  // within its card.
  const known = facts.filter(({ value }) => value)
  if (known.length === 0) return null
  return (
    <Card title={title}>
      <View style={styles.facts}>
        {known.map(({ label, value, icon }) => (
          <View key={label} style={[styles.fact, { backgroundColor: tones.neutral.tint }]}>
            <View style={styles.label}>
              {icon && <Icon name={icon} size={16} color={tones.neutral.text} />}
              <Text variant="caption" color="on-neutral" style={styles.capitals}>
                {label}
              </Text>
            </View>
            <Text variant="strong">{value}</Text>
          </View>
        ))}
      </View>
    </Card>
  )
}

/**
 * A basis of 45% puts at most two facts on a line, as three would need 135%. `flexGrow` lets them
 * fill the line, and an odd last one takes the full width.
 */
const styles = StyleSheet.create({
  prompt: { gap: space.xs },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  facts: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  fact: { flexGrow: 1, flexBasis: '45%', gap: 2, padding: space.m, borderRadius: radius.m },
  label: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  capitals: { textTransform: 'uppercase', letterSpacing: 0.4 },
})
