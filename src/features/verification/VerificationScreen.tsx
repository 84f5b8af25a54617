/*
 * Shows which of the phone, email and ID proofs the member has and leads to the page for each one
 * still open. The flags are read from the current user in the app store, while refreshProofs is
 * called on mount and again through the screen's onRefresh. One constant list feeds the count, the
 * progress bar and the cards, so a proof added there appears in all three.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { View } from 'react-native'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { refreshProofs } from '#/state/verification/refreshProofs'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Progress } from '#/ui/Progress'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { Head } from './Head'

interface Proof {
  /**
   * Picks the flag on the user, keys the card and ends the route, so each value must be unique and
   * have a page under /verification.
   */
  type: keyof User['verifications']
  title: string
  text: string
  icon: IconName
}

const proofs: Proof[] = [
  {
    type: 'phone',
    title: 'Phone Number',
    text: 'Verify your phone number with SMS code',
    icon: 'call-outline',
  },
  {
    type: 'email',
    title: 'Email Address',
    text: 'Verify your email address with verification code',
    icon: 'mail-outline',
  },
  {
    type: 'id',
    title: 'Government ID',
    text: 'Upload your ID for identity verification',
    icon: 'id-card-outline',
  },
]

/** How far the member's checks have come, and the way to each. */
export function VerificationScreen() {
  const verifications = useApp(state => state.currentUser?.verifications)
  // The stored flags are drawn without waiting for this, and the empty dependency list keeps it
  // from running on every render.
  useEffect(() => {
    void refreshProofs()
  }, [])
  // With no current user there are no flags to count. This return stays below the hooks, because
  // React needs them called in the same order on every render.
  if (!verifications) return <Screen title="Verification">{null}</Screen>

  // With phone and email proven this is 2, so the bar gets 2 / 3, about 0.67.
  const count = proofs.filter(({ type }) => verifications[type]).length
  return (
    <Screen title="Verification" onRefresh={refreshProofs}>
      <Head
        icon="shield-checkmark-outline"
        title="Verify Your Identity"
        text="Complete all verifications to increase your trust score and relationship credibility"
      />
      <View style={{ gap: space.s }}>
        <Progress value={count / proofs.length} label="Verifications" tone="success" />
        <Text variant="small" color="secondary" align="center">
          {`${count} of ${proofs.length} completed`}
        </Text>
      </View>
      <View style={{ gap: space.m }}>
        {proofs.map(proof => (
          <ProofCard key={proof.type} proof={proof} isProven={verifications[proof.type]} />
        ))}
      </View>
      <Notice icon="shield-outline" title="Why verify?">
        Verified accounts have higher trust scores, making your relationship status more credible and
        protecting both you and your partner.
      </Notice>
    </Screen>
  )
}

/**
 * A proven card gets no onPress, so a finished check can't be started again from here; an open one
 * pushes its own route.
 */
function ProofCard({ proof, isProven }: { proof: Proof; isProven: boolean }) {
  const { colors, tones } = useTheme()
  const tone = isProven ? tones.success : tones.primary
  return (
    <Card
      onPress={isProven ? undefined : () => router.push(`/verification/${proof.type}`)}
      style={isProven && { borderColor: tones.success.text }}
    >
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
        <View
          style={{
            padding: 11,
            borderRadius: radius.m,
            backgroundColor: tone.tint,
          }}
        >
          <Icon name={isProven ? 'checkmark' : proof.icon} size={24} color={tone.text} />
        </View>
        <View style={{ flex: 1 }}>
          <Text variant="strong">{proof.title}</Text>
          <Text variant="small" color="secondary">
            {proof.text}
          </Text>
        </View>
        {isProven ? (
          <View>
            <Badge title="Verified" tone="verified" />
          </View>
        ) : (
          <Icon name="chevron-forward" size={18} color={colors.text.secondary} />
        )}
      </View>
    </Card>
  )
}
