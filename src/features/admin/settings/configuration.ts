/**
 * Lists the settings of the app configuration by section and derives the rest from that one list:
 * the standard values and the comparison of two configurations. An option added to an existing
 * section thereby gets its input, its standard and its part in the comparison without further
 * code. Numbers are held as text, such as '7', so a value is either a string or a boolean.
 */
interface Option {
  /**
   * The key in the flat `Configuration`, which knows no sections. It must therefore be unique
   * across all of them: of two equal names, the later standard would win.
   */
  name: string
  label: string
  text: string
  /** A switch for true and false, a field for texts, and one with the number keypad for numbers in them. */
  standard: string | boolean
}

/** What the app configuration offers, by its section. */
export const options: Record<string, Option[]> = {
  general: [
    {
      name: 'appName',
      label: 'App Name',
      text: 'Display name of the application',
      standard: 'Tethervow',
    },
    {
      name: 'maintenanceMode',
      label: 'Maintenance Mode',
      text: 'Block all users except admins',
      standard: false,
    },
    {
      name: 'allowRegistration',
      label: 'Allow Registration',
      text: 'Enable new user signups',
      standard: true,
    },
  ],
  verification: [
    {
      name: 'requireEmailVerification',
      label: 'Require Email Verification',
      text: 'Users must verify email',
      standard: true,
    },
    {
      name: 'requirePhoneVerification',
      label: 'Require Phone Verification',
      text: 'Users must verify phone',
      standard: false,
    },
    {
      name: 'requireIDVerification',
      label: 'Require ID Verification',
      text: 'Users must verify government ID',
      standard: false,
    },
  ],
  relationships: [
    {
      name: 'autoResolveDisputes',
      label: 'Auto-Resolve Disputes',
      text: 'Automatically resolve after time period',
      standard: true,
    },
    {
      name: 'disputeResolveTime',
      label: 'Dispute Resolve Time (days)',
      text: 'Days before auto-resolve',
      standard: '7',
    },
    {
      name: 'enableCheatingAlerts',
      label: 'Enable Cheating Alerts',
      text: 'Notify on duplicate relationships',
      standard: true,
    },
  ],
  'content limits': [
    {
      name: 'maxPostsPerDay',
      label: 'Max Posts Per Day',
      text: 'Maximum posts per user daily',
      standard: '10',
    },
    {
      name: 'maxReelsPerDay',
      label: 'Max Reels Per Day',
      text: 'Maximum reels per user daily',
      standard: '5',
    },
  ],
  features: [
    {
      name: 'enableNotifications',
      label: 'Enable Notifications',
      text: 'Push notifications to users',
      standard: true,
    },
  ],
}

/**
 * The compiler accepts any name here, so a misspelt one goes unnoticed and reads as undefined.
 */
export type Configuration = Record<string, string | boolean>

/**
 * Loses the sections on the way: { appName: 'Tethervow', maintenanceMode: false, ... }.
 */
export const standardConfiguration: Configuration = Object.fromEntries(
  Object.values(options)
    .flat()
    .map(({ name, standard }) => [name, standard]),
)

/**
 * Compares strictly, and just the names that `options` has: '7' and '07' differ, while an extra
 * name in one of the records is overlooked.
 */
export const isSame = (one: Configuration, other: Configuration) =>
  Object.keys(standardConfiguration).every(name => one[name] === other[name])
