/*
 * Presents the service to visitors and leads them on to signing up or signing in. The texts stand
 * in arrays at the top and are mapped into sections, which the page component stacks between the
 * hero and the footer. One look at the window's width picks between stacked and side by side
 * layouts, and the hero gets the result as a prop. On mounting, before the browser paints, the
 * page hands its scroll node to replaceDrawing and follows up on the press that this reports, with
 * the same two actions the buttons use.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Animated, ScrollView, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Button } from '#/ui/Button'
import { brandGround } from '#/ui/brand'
import { Emblem } from '#/ui/Emblem'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { column, radius, shadow, space, WIDE_WINDOW } from '#/ui/metrics'
import { Rings } from '#/ui/Rings'
import { Text } from '#/ui/Text'
import { mix, themedStyles, useTheme } from '#/ui/theme'
import { useScreenTitle } from '#/ui/useScreenTitle'
import { replaceDrawing } from './landingDrawing'
import { openAuth } from './openAuth'
import { useEntrance } from './useEntrance'

/**
 * The label is also the React key, so no two may be alike.
 */
const figures = [
  { figure: '10K+', label: 'Verified Couples' },
  { figure: '98%', label: 'Trust Score' },
  { figure: '24/7', label: 'Monitoring' },
]

/**
 * The order counts: the position gives the number shown, and the last step gets no connector. The
 * title is the key.
 */
const steps = [
  {
    title: 'Create Your Profile',
    text: 'Sign up with your name, phone number, and email. Verify your identity with government ID for extra trust.',
  },
  {
    title: 'Register Your Relationship',
    text: "Add your partner's information and choose your relationship type: Married, Engaged, Serious, or Dating.",
  },
  {
    title: 'Get Verified',
    text: 'Your partner confirms the relationship. Once verified, both of you are publicly registered and protected.',
  },
]

/**
 * The annotation checks the icons against IconName; without it they would widen to plain strings,
 * which Icon's name would not accept.
 */
const features: { icon: IconName; title: string; text: string }[] = [
  {
    icon: 'shield-checkmark-outline',
    title: 'Verified Relationships',
    text: 'Register your relationship and get verified with your partner',
  },
  {
    icon: 'search-outline',
    title: 'Public Registry',
    text: 'Search anyone by name or phone to check their relationship status',
  },
  {
    icon: 'notifications-outline',
    title: 'Cheating Alerts',
    text: 'Get notified if your partner attempts to register with someone else',
  },
  {
    icon: 'lock-closed-outline',
    title: 'Privacy Control',
    text: 'Control who can see your relationship history and personal information',
  },
  {
    icon: 'ribbon-outline',
    title: 'Digital Certificates',
    text: 'Get verified couple badges and downloadable certificates',
  },
  {
    icon: 'people-outline',
    title: 'Accountability',
    text: 'Build trust through transparency and public verification',
  },
]

/**
 * Each string is both the text and the key, so none may appear twice.
 */
const protections = ['Real-time alerts', 'Partner notifications', 'Public record']

/**
 * The text begins with a space because it follows the bold lead directly within the same Text.
 */
const reasons = [
  { lead: 'Transparency:', text: ' No more secrets. Your relationship status is clear and verified.' },
  {
    lead: 'Trust:',
    text: ' Feel confident, knowing that your partner stands by your relationship in public.',
  },
  { lead: 'Protection:', text: ' Get notified if someone tries to register with your partner.' },
  { lead: 'Privacy:', text: ' Control what information is visible and to whom.' },
]

const ENTRANCE_MS = 800

/**
 * These take no arguments, so the press event that a button may hand over does not reach openAuth.
 * Being outside the component, they also stay the same function from render to render.
 */
const signUp = () => openAuth('signup')
const signIn = () => openAuth('signin')

export function LandingScreen() {
  const styles = useStyles()
  // For the colours that icons and rings take as props, which the style sheet can't supply.
  const { tones } = useTheme()
  // Changes with the window, so resizing or turning the device switches the layout without a
  // reload.
  const wide = useWindowDimensions().width >= WIDE_WINDOW
  useScreenTitle('Tethervow')

  // Held only to reach the node that actually scrolls.
  const scroller = useRef<ScrollView>(null)
  // A layout effect runs when the page is in place but not yet painted, so the exchange happens
  // before the visitor sees the new page. An ordinary effect could let a frame through first. With
  // the empty list it runs on mounting and not on later renders.
  useLayoutEffect(() => {
    // Undefined means that nothing was pressed, and the visitor stays here. Any text that contains
    // "Sign In" opens signing in, and any other opens signing up. The comparison is with undefined
    // and not for truth, so an empty text still counts as a press.
    const { pressed } = replaceDrawing(scroller.current?.getScrollableNode())
    // The router writes into the browser's history only once its first screen stands.
    if (pressed !== undefined) setTimeout(pressed.includes('Sign In') ? signIn : signUp, 100)
  }, [])

  // The footer stands outside the main landmark, as one of its own. Among the three steps, those
  // at index 0 and 1 draw a line towards the next, and index 2 draws none. In the style arrays the
  // wide variant comes last, so it can turn a row into a column and drop the padding that only
  // stacked steps need.
  return (
    <ScrollView ref={scroller} style={styles.page} showsVerticalScrollIndicator={false}>
      <View role="main">
        <Hero wide={wide} />

        <Section title="How It Works" text="Simple steps to verify your relationship and build trust">
          <View style={wide ? styles.stepsAcross : undefined}>
            {steps.map((step, index) => (
              <View
                key={step.title}
                style={[
                  styles.step,
                  index === steps.length - 1 && styles.lastStep,
                  wide && styles.stepAcross,
                ]}
              >
                {index < steps.length - 1 && (
                  <View style={wide ? styles.connectorAcross : styles.connector} />
                )}
                <View style={styles.number}>
                  <Text variant="heading" level={null} color="white">
                    {index + 1}
                  </Text>
                </View>
                <View style={styles.stepText}>
                  <Text variant="heading" level={3}>
                    {step.title}
                  </Text>
                  <Text color="secondary">{step.text}</Text>
                </View>
              </View>
            ))}
          </View>
        </Section>

        <Section title="Features" text="Everything you need for relationship transparency">
          <View style={styles.features}>
            {features.map(({ icon, title, text }) => (
              <View key={title} style={[styles.feature, wide && styles.featureInThird]}>
                <View style={styles.featureIcon}>
                  <Icon name={icon} size={24} color={tones.primary.text} />
                </View>
                <View style={styles.grow}>
                  <Text variant="strong" level={3}>
                    {title}
                  </Text>
                  <Text variant="small" color="secondary">
                    {text}
                  </Text>
                </View>
              </View>
            ))}
          </View>
        </Section>

        <View style={styles.band}>
          <View style={[styles.shieldCard, wide && styles.shieldCardWide]}>
            <View style={styles.warningIcon}>
              <Icon name="warning-outline" size={28} color={tones.warning.text} />
            </View>
            <View style={styles.shieldText}>
              <Text variant="heading">Integrity Shield Protection</Text>
              <Text color="secondary">
                If someone tries to register a second relationship while already verified, both partners are
                immediately notified. This creates accountability and reduces the risk of infidelity.
              </Text>
              <View style={styles.protections}>
                {protections.map(protection => (
                  <View key={protection} style={styles.check}>
                    <Icon name="checkmark-circle" size={20} color={tones.success.text} />
                    <Text variant="label">{protection}</Text>
                  </View>
                ))}
              </View>
            </View>
          </View>
        </View>

        <Section title="Why Tethervow?">
          <View style={styles.reasons}>
            {reasons.map(({ lead, text }) => (
              <View key={lead} style={styles.reason}>
                <Icon name="checkmark-circle" size={24} color={tones.success.text} />
                <Text color="secondary" style={styles.grow}>
                  <Text variant="strong">{lead}</Text>
                  {text}
                </Text>
              </View>
            ))}
          </View>
        </Section>

        <View style={styles.band}>
          <View style={styles.closing}>
            <Rings
              size={44}
              color={tones.primary.fill}
              softColor={mix(tones.surface, tones.primary.fill, 0.4)}
            />
            <Text variant="title" level={2} align="center">
              Ready to build trust?
            </Text>
            <Text color="secondary" align="center">
              Join the thousands of couples who stand for transparency and accountability.
            </Text>
            <Button
              title="Start Your Journey"
              trailingIcon="arrow-forward"
              onPress={signUp}
              style={styles.closingButton}
            />
          </View>
        </View>
      </View>
      <Footer />
    </ScrollView>
  )
}

/**
 * Width changes only measures here: the padding above, the size of the rings, the title and the
 * buttons. The elements and their order stay the same.
 */
function Hero({ wide }: { wide: boolean }) {
  // The inset is added to the padding instead of shifting the whole block, so the brand ground
  // reaches up under the status bar while the content keeps clear of it. With an inset of 47 a
  // narrow window gets 47 + 56 = 103, a wide one 47 + 88 = 135.
  const insets = useSafeAreaInsets()
  const styles = useStyles()
  // A style for the animated view alone. The rings and the figures lie outside that view, so they
  // don't take part in the entrance.
  const entrance = useEntrance(ENTRANCE_MS)

  // The rings come first, so what follows is painted over them, and being absolute they take no
  // room. They stick out 90 to the right and 40 below, where the hero's hidden overflow cuts them
  // off. They are composited as one layer before the opacity of 0.08 applies, so crossings don't
  // stand out.
  return (
    <View style={[styles.hero, { paddingTop: insets.top + (wide ? 88 : 56) }]}>
      <View style={styles.heroRings} needsOffscreenAlphaCompositing>
        <Rings size={wide ? 620 : 380} color="#FFFFFF" softColor="#8DB9F4" />
      </View>

      <Animated.View style={[styles.heroContent, entrance]}>
        <View style={styles.logo}>
          <Emblem />
        </View>
        <Text variant="display" color="white" align="center" style={wide && styles.heroTitleWide}>
          Tethervow
        </Text>
        <Text color="white" align="center" style={styles.heroSubtitle}>
          The world's first verified relationship registry
        </Text>
        <View style={styles.tagLine}>
          <Icon name="sparkles" size={16} color="#FFFFFF" />
          <Text variant="label" color="white" style={styles.tagLineText}>
            Build trust. Reduce infidelity. Stay accountable.
          </Text>
        </View>
        <View style={[styles.heroButtons, wide && styles.heroButtonsWide]}>
          <Button title="Get Started" trailingIcon="arrow-forward" onPress={signUp} variant="white" />
          <Button title="Sign In" onPress={signIn} variant="glass" />
        </View>
      </Animated.View>

      <View style={styles.figures}>
        {figures.map(({ figure, label }) => (
          <View key={label} style={styles.figure}>
            <Text variant="title" level={null} color="white" align="center">
              {figure}
            </Text>
            <Text variant="small" color="white" align="center">
              {label}
            </Text>
          </View>
        ))}
      </View>
    </View>
  )
}

interface SectionProps {
  title: string
  /**
   * Left out by the section with the reasons, which then has nothing between its title and its
   * content.
   */
  text?: string
  children: ReactNode
}

function Section({ title, text, children }: SectionProps) {
  const styles = useStyles()
  return (
    <View style={styles.section}>
      <View style={styles.sectionHead}>
        <Text variant="title" level={2} align="center">
          {title}
        </Text>
        {text && (
          <Text color="secondary" align="center">
            {text}
          </Text>
        )}
      </View>
      {children}
    </View>
  )
}

function Footer() {
  const styles = useStyles()
  // The hero takes the upper inset and the footer the lower one, so the page itself scrolls
  // through the full height of the screen.
  const insets = useSafeAreaInsets()
  // The year comes from the device's clock at the time of rendering.
  return (
    <View role="contentinfo" style={[styles.footer, { paddingBottom: insets.bottom + space.xl }]}>
      <Text variant="small" color="secondary" align="center">
        © {new Date().getFullYear()} Tethervow. All rights reserved.
      </Text>
      <Text variant="small" color="secondary" align="center">
        Building trust through verified relationships
      </Text>
    </View>
  )
}

/**
 * The diameter of a step's number, from which both connectors are placed, so they move along when
 * it changes. The stacked line is 2 wide and starts at 44 / 2 - 1 = 21, so it covers 21 to 23 and
 * runs through the circle's middle at 22. The line across does the same from the top.
 */
const NUMBER = 44

/**
 * A stacked connector ends just above the bottom of its step, whose padding carries it on towards
 * the next number. Side by side it reaches space.m into the gap of space.xl between the steps.
 * Feature cards fill a row each in a narrow window; in a wide one a row takes as many as fit at
 * 280 each, and they share what is left. In colours of eight digits the last two are the opacity:
 * 1F is 31 of 255, about 12 percent, and 33 is 51 of 255, or 20 percent.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  page: { flex: 1, backgroundColor: tones.surface },
  grow: { flex: 1 },
  tagLineText: { flexShrink: 1, fontSize: 12.5 },

  hero: {
    alignItems: 'center',
    paddingHorizontal: space.xl,
    overflow: 'hidden',
    ...brandGround,
  },
  heroRings: { position: 'absolute', bottom: -40, right: -90, opacity: 0.08 },
  heroContent: { alignItems: 'center', width: '100%', maxWidth: column.regular, gap: space.m },
  logo: { marginBottom: space.s },
  heroTitleWide: { fontSize: 64, lineHeight: 72 },
  heroSubtitle: { fontSize: 19, lineHeight: 27, maxWidth: 420 },
  tagLine: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF1F',
    marginTop: space.s,
  },
  heroButtons: { width: '100%', maxWidth: 340, gap: space.m, marginTop: space.xl },
  heroButtonsWide: { maxWidth: 300 },
  figures: {
    flexDirection: 'row',
    width: '100%',
    maxWidth: column.regular,
    marginTop: space.xxxl,
    paddingVertical: space.xl,
    borderTopWidth: 1,
    borderTopColor: '#FFFFFF33',
  },
  figure: { flex: 1, gap: 2 },

  section: {
    width: '100%',
    maxWidth: column.wide,
    alignSelf: 'center',
    paddingHorizontal: space.xl,
    paddingVertical: 56,
    gap: space.xxl,
  },
  sectionHead: { gap: space.s, alignItems: 'center' },

  step: { flexDirection: 'row', gap: space.l, paddingBottom: space.xxl },
  lastStep: { paddingBottom: 0 },
  stepsAcross: { flexDirection: 'row', gap: space.xl },
  stepAcross: { flex: 1, flexDirection: 'column', paddingBottom: 0 },
  number: {
    width: NUMBER,
    height: NUMBER,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: tones.primary.fill,
  },
  stepText: { flex: 1, gap: space.xs, paddingTop: space.s },
  connector: {
    position: 'absolute',
    left: NUMBER / 2 - 1,
    top: NUMBER + space.s,
    bottom: space.s,
    width: 2,
    backgroundColor: colors.border.medium,
  },
  connectorAcross: {
    position: 'absolute',
    top: NUMBER / 2 - 1,
    left: NUMBER + space.m,
    right: -space.m,
    height: 2,
    backgroundColor: colors.border.medium,
  },

  features: { flexDirection: 'row', flexWrap: 'wrap', gap: space.l },
  feature: {
    flexDirection: 'row',
    gap: space.l,
    width: '100%',
    padding: space.l,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
    ...shadow.card,
  },
  featureInThird: { flexDirection: 'column', flex: 1, minWidth: 280, padding: space.xl },
  featureIcon: {
    width: 48,
    height: 48,
    borderRadius: radius.l,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: tones.primary.tint,
  },

  band: { paddingHorizontal: space.xl, paddingVertical: space.xxxl, backgroundColor: tones.page },
  shieldCard: {
    width: '100%',
    maxWidth: column.wide,
    alignSelf: 'center',
    gap: space.l,
    padding: space.xl,
    borderRadius: radius.xl,
    backgroundColor: tones.surface,
    borderWidth: 1,
    borderColor: colors.border.light,
    ...shadow.card,
  },
  shieldCardWide: { flexDirection: 'row', padding: space.xxl, gap: space.xl },
  shieldText: { flexShrink: 1, gap: space.m },
  warningIcon: {
    width: 56,
    height: 56,
    borderRadius: radius.l,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: tones.warning.tint,
  },
  protections: { flexDirection: 'row', flexWrap: 'wrap', gap: space.l, rowGap: space.s },
  check: { flexDirection: 'row', alignItems: 'center', gap: space.s },

  reasons: { width: '100%', maxWidth: column.regular, alignSelf: 'center', gap: space.l },
  reason: { flexDirection: 'row', gap: space.m },

  closing: {
    alignItems: 'center',
    alignSelf: 'center',
    maxWidth: column.narrow,
    gap: space.m,
    paddingVertical: space.l,
  },
  closingButton: { marginTop: space.m, alignSelf: 'stretch' },
  footer: { gap: space.xs, paddingTop: space.xxl, paddingHorizontal: space.xl },
}))
