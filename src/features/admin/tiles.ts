/*
 * Holds the table of admin dashboard tiles and picks from it what a role is offered. tilesFor
 * keeps a tile when the role is at least the tile's atLeast and the caller's exists function
 * accepts its path, and then drops categories left without tiles. A moderator, for instance, gets
 * nothing from Verification, whose tiles ask for admin or more, so that category goes. The
 * filtering builds new category objects, so the shared table stays as it is for the next call.
 */
import type { Role } from '#/state/records'
import type { IconName } from '#/ui/iconProps'
import type { ToneName } from '#/ui/theme'
import { isAtLeast } from './roles'

/**
 * One entry on the dashboard. It decides only what is offered, not what the screen behind it lets
 * somebody do.
 */
export interface Tile {
  title: string
  text: string
  /**
   * The full path with /admin/ in front, as tile builds it. The exists function given to tilesFor
   * gets it in this form, so it has to compare with '/admin/disputes', not 'disputes'.
   */
  path: string
  /** The least role to which it is offered. The screen behind it may ask for more. */
  atLeast: Role
  icon: IconName
}

/**
 * Both the form of the table and what tilesFor returns; in a result, tiles holds at least one
 * entry.
 */
interface Category {
  title: string
  tone: ToneName
  /**
   * Shown in the order of the table, since filtering keeps it.
   */
  tiles: Tile[]
}

/**
 * Takes the path without its prefix: 'disputes' becomes '/admin/disputes'. A leading slash or a
 * second admin/ in the argument would give a path that matches no screen. The first three
 * arguments are plain strings, so the compiler doesn't notice when they are swapped.
 */
const tile = (title: string, text: string, path: string, atLeast: Role, icon: IconName): Tile => ({
  title,
  text,
  path: `/admin/${path}`,
  atLeast,
  icon,
})

/**
 * Order matters here, for categories as for the tiles in them. Of the 31 tiles, 17 ask for
 * moderator, 9 for admin and 5 for super_admin, which gives an admin 17 + 9 = 26. The tests hold
 * these sums, so a new tile or another atLeast changes them too.
 */
const categories: Category[] = [
  {
    title: 'User Management',
    tone: 'primary',
    tiles: [
      tile('Users', 'Manage all users', 'users', 'moderator', 'people-outline'),
      tile('Relationships', 'Manage relationships', 'relationships', 'moderator', 'heart-outline'),
      tile(
        'False Relationship Reports',
        'Review false relationship reports',
        'false-relationship-reports',
        'moderator',
        'warning-outline',
      ),
      tile('Admins & Moderators', 'Manage admin roles', 'roles', 'super_admin', 'key-outline'),
      tile(
        'Dating Management',
        'Manage dating profiles & matches',
        'dating',
        'moderator',
        'heart-circle-outline',
      ),
      tile('Dating Interests', 'Manage dating interests', 'dating-interests', 'admin', 'sparkles-outline'),
      tile(
        'Date Request Options',
        'Manage date request options',
        'dating-date-options',
        'admin',
        'calendar-outline',
      ),
      tile('Payment Methods', 'Manage payment methods', 'payment-methods', 'admin', 'cash-outline'),
      tile('Payment Verifications', 'Verify user payments', 'payment-verifications', 'admin', 'card-outline'),
    ],
  },
  {
    title: 'Content Management',
    tone: 'success',
    tiles: [
      tile('Posts Review', 'Review posts', 'posts-review', 'moderator', 'document-text-outline'),
      tile('Reels Review', 'Review reels', 'reels-review', 'moderator', 'videocam-outline'),
      tile('Reported Content', 'Review reports', 'reports', 'moderator', 'warning-outline'),
      tile('Stickers', 'Manage stickers', 'stickers', 'moderator', 'happy-outline'),
    ],
  },
  {
    title: 'Business & Marketing',
    tone: 'warning',
    tiles: [
      tile('Advertisements', 'Manage ads', 'advertisements', 'moderator', 'cash-outline'),
      tile('Analytics', 'View analytics', 'analytics', 'moderator', 'bar-chart-outline'),
    ],
  },
  {
    title: 'Safety & Compliance',
    tone: 'danger',
    tiles: [
      tile('Disputes', 'Handle disputes', 'disputes', 'moderator', 'shield-outline'),
      tile(
        'Trigger Words',
        'Manage infidelity detection',
        'trigger-words',
        'moderator',
        'alert-circle-outline',
      ),
      tile(
        'Warning Templates',
        'Customize warnings',
        'warning-templates',
        'moderator',
        'document-text-outline',
      ),
      tile('Ban Appeals', 'Review appeals', 'ban-appeals', 'moderator', 'warning-outline'),
    ],
  },
  {
    title: 'Verification',
    tone: 'success',
    tiles: [
      tile('ID Verifications', 'Review ID requests', 'id-verifications', 'admin', 'id-card-outline'),
      tile('Face Matching', 'Face recognition', 'face-matching', 'admin', 'scan-outline'),
      tile(
        'Verification Services',
        'SMS & Email config',
        'verification-services',
        'super_admin',
        'shield-checkmark-outline',
      ),
    ],
  },
  {
    title: 'Professional System',
    tone: 'primary',
    tiles: [
      tile(
        'Professional Roles',
        'Manage professional roles',
        'professional-roles',
        'admin',
        'briefcase-outline',
      ),
      tile(
        'Professional Profiles',
        'Manage professionals',
        'professional-profiles',
        'moderator',
        'person-add-outline',
      ),
      tile(
        'Professional Sessions',
        'View live sessions',
        'professional-sessions',
        'moderator',
        'chatbubbles-outline',
      ),
      tile('Escalation Rules', 'Configure escalations', 'escalation-rules', 'admin', 'trending-up-outline'),
      tile(
        'Professional Analytics',
        'Session analytics',
        'professional-analytics',
        'admin',
        'bar-chart-outline',
      ),
      tile('Professional Reviews', 'Moderate reviews', 'professional-reviews', 'moderator', 'star-outline'),
    ],
  },
  {
    title: 'System',
    tone: 'neutral',
    tiles: [
      tile('Legal & Policies', 'Manage legal docs', 'legal-policies', 'super_admin', 'document-text-outline'),
      tile('App Settings', 'Configure app', 'settings', 'super_admin', 'settings-outline'),
      tile('Activity Logs', 'View activity logs', 'logs', 'super_admin', 'list-outline'),
    ],
  },
]

/** What the dashboard offers somebody: nothing that isn't there, and no empty category. */
export const tilesFor = (role: Role, exists: (path: string) => boolean): Category[] =>
  categories
    .map(category => ({
      ...category,
      tiles: category.tiles.filter(({ atLeast, path }) => isAtLeast(role, atLeast) && exists(path)),
    }))
    .filter(({ tiles }) => tiles.length > 0)
