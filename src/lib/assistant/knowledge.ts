/** What the assistant knows of the app when somebody asks "where is…" or "how do I…". */

interface AppRoute {
  /**
   * Tab paths are derived from the name and carry the /(tabs)/ prefix; the others are written out
   * in full. A segment in brackets, as in /messages/[conversationId], is a placeholder and needs a
   * real id before it leads anywhere.
   */
  path: string
  /**
   * For a tab this is also the source of the path, so renaming one moves it: Home gives
   * /(tabs)/home.
   */
  name: string
  /**
   * searchRoutes reads this text too, so rewording it changes what a query finds. "swipe", for
   * example, reaches the Dating tab through its description alone.
   */
  description: string
  /**
   * A closed set, unlike the free strings that functions and features use for theirs. It is
   * searched as plain text as well: the query "screen" returns each entry of that category.
   */
  category: 'tab' | 'feature' | 'screen' | 'admin'
  /**
   * Set to true by route() and left out by tab(), so for a tab it reads as undefined, not false.
   */
  requiresAuth?: boolean
  /**
   * Present on the admin entries only. One of the roles listed is meant to do, which is why
   * /admin/settings, with super_admin alone, is narrower than its neighbours. The lists here
   * merely describe the rule; nothing in this module checks a member's role.
   */
  requiresRole?: string[]
}

interface AppFunction {
  /**
   * The key under which the function stands in FUNCTIONS. Features refer to it by the same
   * spelling in a plain string, so a rename has to be made in both places; the type checker won't
   * notice a mismatch.
   */
  name: string
  description: string
  /**
   * Taken from the group in FUNCTIONS, not from the entry itself. Two groups may share one, as
   * both "relationship" groups do.
   */
  category: string
}

/**
 * Ties a part of the app to the routes and functions that serve it. The links are strings, not
 * references: to get from a feature to its details, look up each path in getAppRoutes and each
 * name in getAppFunctions.
 */
interface AppFeature {
  name: string
  description: string
  /**
   * Values of AppRoute.path, spelled exactly alike, with the /(tabs)/ prefix and the brackets of
   * placeholders.
   */
  routes: string[]
  /**
   * A selection, not the whole group: Messaging, for instance, leaves out deleteConversation, and
   * Notifications leaves out clearAllNotifications. Use getAppFunctions where completeness
   * matters.
   */
  functions: string[]
  /**
   * Has its own vocabulary (social, core, communication, security), so it can't be used to find
   * the functions of a feature: Dating is "social" here, while its functions are "dating".
   */
  category: string
}

/**
 * Plain prose without any interpolation, so nothing in it follows the lists below: a new route or
 * function has to be described here by hand. Some facts stand in more than one section and must
 * change together, such as the 7 days until a relationship ends by itself and the limit of 9
 * photos. Order matters in places too: the troubleshooting part points to "the defaults above",
 * and "Their payments" refers to the date requests on the line before. A backtick or a dollar sign
 * with an opening brace would need escaping.
 */
export const APP_KNOWLEDGE = `
ABOUT THE APP (TETHERVOW)
- A relationship-focused social app: profiles, relationship registration, verification, posts, reels, messages, notifications, dating and administration tools.

MAIN NAVIGATION (TABS)
- Home: the member's relationship and its status
- Feed: posts to like and comment on
- Reels: short vertical videos
- Messages: conversations and Tethervow AI, with feedback buttons beside its messages
- Dating: discover, swipe, matches
- Search: find members and check their relationship status
- Notifications: alerts, system notices, relationship, end-relationship and date requests, dating matches
- Profile/Settings: profile, account, privacy, preferences

KEY FLOWS (SHORT)
- Relationship: register → choose the type → verification
- Ending it: Settings → End relationship → it ends when the partner confirms, or by itself after 7 days; the partner can decline once, the next request can't be declined
- Taking back a registration that the partner hasn't accepted: Home or Settings → Take Back Registration
- Verification: phone → e-mail → ID
- Post or reel: Feed or Reels → create → choose media → share
- Status: photo, video or text → share
- Dating: create a profile → preferences → discover → like or pass → match → chat
- Date request: Matches → create → the partner accepts or declines → payment if required

DATING FEATURES (NEW)
- Discovery: swipe through people who fit one's preferences
- Profiles: bio, up to 9 photos, videos, age, location, interests, relationship goals
- Filters: age range, distance in km, gender (men, women or everyone), location
- Defaults: male members see "women", female "men", non-binary "everyone"; changeable
- Mutual likes create matches; members see all of theirs
- Interests: sports, music, food, travel, arts, tech, lifestyle, hobbies
- Date requests between matches, with details, place and time, accepted or declined
- Their payments are submitted, then approved or rejected
- Members with an active relationship are left out; only active profiles are shown

HOW TO CREATE A DATING PROFILE (STEP-BY-STEP)
1. Open the Dating tab (sparkles icon).
2. Without a profile, the screen offers "Create Your Dating Profile".
3. Tap it, or the settings icon on the discovery screen.
4. Add up to 9 photos from gallery or camera, a bio, the age, the location (typed or from location services), the gender (male, female, non-binary or prefer not to say), preferences (men, women or everyone, age range, maximum distance), up to 5 relationship goals ("Marriage", "Long-term", "Casual", "Friendship", "Short-term"), interests by category; if wanted a headline, values, mood, what makes one different, weekend style, kids, work, smoking and drinking.
5. Tap "Save" at the bottom.
6. Discovery opens again.
- To edit it: Dating tab → gear icon at the top right → change → Save.

RELATIONSHIP MANAGEMENT
- Registration in steps: partner invitation, type, verification
- The type is chosen at registration
- It ends once the partner confirms, or by itself after 7 days; a partner can decline one request, not the next
- End-relationship requests are accepted or rejected in the notifications
- Staff review and resolve reports of false relationships

NOTIFICATIONS SYSTEM
- Relationship requests
- End-relationship requests
- Dating matches
- Dating likes
- Date requests
- Date accepted or declined
- Payments: submitted, approved, rejected
- False-relationship reports
- All can be deleted, except active relationship requests, which need an action

MESSAGES & AI CHAT
- Text, images, documents, stickers
- Tethervow AI is in the Messages tab
- Thumbs up and down stand beside the time of its messages
- Delete messages for oneself or everyone, view images, download documents; a long press shows the options
- Chat backgrounds: colours, images, gradients

PROFESSIONAL CONNECTIONS SYSTEM (IMPORTANT)
- Connects members with verified professionals in real time
- Counsellors, relationship therapists, psychologists, mental health professionals, life coaches, business mentors, general mentors, legal advisers, lawyers, legal consultants
- It notices a need for help (stress, emotional distress, an expressed need) and offers a connection by itself
- Never tell members to "tap buttons" or explain the interface for this: be supportive
- Matching goes by needs, location and availability
- Staff verify and approve every professional

COMMON TROUBLESHOOTING
- Photos and gallery: grant photo and media permissions; on Android 13 and later Photos and Videos; reinstall after changing them
- Camera: grant the permission
- Notifications: allow them, keep the Android channel unmuted
- Dating filters: check the gender preference and the defaults above
- Chat button on matches: the conversation is created before the chat opens
- Ending a relationship fails: the partner must confirm, the backend's notification rules must be in place
- Anything else: ask for the screen, what was tapped, and the exact error text or a screenshot

ADMIN CAPABILITIES
- The super administrator reaches dashboard and settings
- The settings hold the key of the language model (save, test) for Tethervow AI
- Staff manage professional roles and applications and configure that system
- View, manage and end relationships, view disputes
- Add, edit and delete dating interests, with emojis and categories
- View and resolve false-relationship reports
`

/**
 * Derives the path by lower-casing the name, so "Notifications" becomes /(tabs)/notifications.
 * This suits names of a single word; a space would end up in the path. The features spell these
 * paths out themselves and have to be adapted when a tab is renamed.
 */
const tab = (name: string, description: string): AppRoute => ({
  path: `/(tabs)/${name.toLowerCase()}`,
  name,
  description,
  category: 'tab',
})

/**
 * Category comes first and is followed by three texts in the order path, name, description. As all
 * three are strings, swapping two of them still compiles. The role list is spread in only when
 * given: without it the key requiresRole is absent altogether, not present with undefined. An
 * empty list would count as given, since an empty array is truthy.
 */
const route = (
  category: AppRoute['category'],
  path: string,
  name: string,
  description: string,
  requiresRole?: string[],
): AppRoute => ({
  path,
  name,
  description,
  category,
  requiresAuth: true,
  ...(requiresRole && { requiresRole }),
})

/**
 * One array shared by the five admin routes that both roles may open, and by the results of every
 * call of getAppRoutes. Treat it as read-only: pushing a role onto the requiresRole of one entry
 * would change the others as well.
 */
const ADMINS = ['admin', 'super_admin']

/**
 * Builds a new array of new entries at each call, so a caller may sort or filter its result
 * without touching anyone else's; only the list in ADMINS is shared. The order is tabs, then
 * features and screens, then admin pages, and searchRoutes keeps it in its results. A path that is
 * changed here must be changed in getAppFeatures too, where it is repeated as text.
 */
export const getAppRoutes = (): AppRoute[] => [
  tab('Home', 'Dashboard with relationship status and overview'),
  tab('Feed', 'Social posts feed with likes and comments'),
  tab('Reels', 'Short vertical videos'),
  tab('Dating', 'Discover potential matches, swipe through profiles'),
  tab('Search', 'Find users and check relationship status'),
  tab('Messages', 'Conversations and Tethervow AI chat'),
  tab('Notifications', 'Alerts, requests, and system notices'),
  tab('Profile', 'Your profile with stats and settings'),
  route(
    'feature',
    '/dating/profile-setup',
    'Dating Profile Setup',
    'Create or edit your dating profile with photos, bio, preferences',
  ),
  route('feature', '/dating/matches', 'Dating Matches', 'View all your mutual matches'),
  route('feature', '/dating/filters', 'Dating Filters', 'Set age range, distance, and gender preferences'),
  route(
    'feature',
    '/dating/create-date-request',
    'Create Date Request',
    'Create a date request with a matched user',
  ),
  route('feature', '/dating/date-requests', 'Date Requests', 'View and manage date requests'),
  route(
    'feature',
    '/relationship/register',
    'Register Relationship',
    'Multi-step relationship registration with partner invitation',
  ),
  route(
    'screen',
    '/messages/[conversationId]',
    'Chat',
    'Individual chat conversation with messages, images, documents',
  ),
  route('screen', '/profile/[userId]', 'User Profile', "View another user's profile"),
  route('screen', '/settings', 'Settings', 'Account settings, privacy, notifications, end relationship'),
  route('feature', '/settings/2fa', 'Two-Factor Authentication', 'Enable 2FA for account security'),
  route('feature', '/settings/blocked-users', 'Blocked Users', 'Manage blocked users list'),
  route(
    'feature',
    '/settings/become-professional',
    'Become Professional',
    'Apply to become a verified professional',
  ),
  route('feature', '/verification', 'Verification Hub', 'Overview of all verification options'),
  route('feature', '/verification/phone', 'Phone Verification', 'Verify your phone number'),
  route('feature', '/verification/email', 'Email Verification', 'Verify your email address'),
  route('feature', '/verification/id', 'ID Verification', 'Upload government ID for verification'),
  route(
    'feature',
    '/verification/couple-selfie',
    'Couple Selfie',
    'Upload couple selfie for relationship verification',
  ),
  route('feature', '/post/create', 'Create Post', 'Create a new social media post'),
  route('screen', '/post/[postId]', 'Post Detail', 'View post details with comments'),
  route('feature', '/reel/create', 'Create Reel', 'Create a new video reel'),
  route('screen', '/reel/[reelId]', 'Reel Detail', 'View reel details with comments'),
  route('feature', '/status/create', 'Create Status', 'Create a temporary status (photo/video/text)'),
  route('screen', '/status/[userId]', 'View Status', "View user's status updates"),
  route('admin', '/admin', 'Admin Dashboard', 'Admin overview and analytics', ADMINS),
  route('admin', '/admin/users', 'Manage Users', 'View and manage all users', ADMINS),
  route('admin', '/admin/relationships', 'Manage Relationships', 'View and manage all relationships', ADMINS),
  route('admin', '/admin/settings', 'Admin Settings', 'Platform settings, OpenAI key management', [
    'super_admin',
  ]),
  route(
    'admin',
    '/admin/dating-interests',
    'Dating Interests',
    'Manage dating interests (sports, music, etc.)',
    ADMINS,
  ),
  route(
    'admin',
    '/admin/false-relationship-reports',
    'False Relationship Reports',
    'Review and resolve false relationship reports',
    ADMINS,
  ),
]

/** By category, each with what it does. */
const FUNCTIONS: [category: string, functions: Record<string, string>][] = [
  [
    'user',
    {
      updateUserProfile: "Update the member's own profile",
      searchUsers: 'Search for users by name, username, or phone',
      searchByFace: 'Search for people by a photo of their face',
    },
  ],
  [
    'relationship',
    {
      createRelationship: 'Register a relationship with a partner',
      acceptRelationshipRequest: 'Accept a relationship request',
      rejectRelationshipRequest: 'Reject a relationship request',
      endRelationship: 'Request to end a relationship (requires partner confirmation)',
      confirmEndRelationship: 'Confirm or reject an end relationship request',
      getCurrentUserRelationship: "Get the member's own relationship",
      getUserRelationship: "Get another member's relationship status",
      getPendingRequests: 'Get relationship requests that wait for an answer',
      getPendingEndRelationshipRequests: 'Get end relationship requests that wait for an answer',
    },
  ],
  [
    'dating',
    {
      getDatingProfile: 'Get a dating profile',
      createOrUpdateDatingProfile: 'Create or change the own dating profile',
      getDatingDiscovery: 'Get discovery feed of potential matches based on filters',
      likeUser: 'Like somebody in discovery',
      passUser: 'Pass on somebody in discovery',
      getMatches: 'Get all mutual matches',
      unmatch: 'End a match',
      getDatingInterests: 'Get the interests to choose from',
    },
  ],
  [
    'content',
    {
      createPost: 'Create a post',
      createReel: 'Create a reel',
      toggleLike: 'Like a post or take the like back',
      toggleReelLike: 'Like a reel or take the like back',
      addComment: 'Comment on a post',
      addReelComment: 'Comment on a reel',
      getComments: 'Get the comments on a post',
      getReelComments: 'Get the comments on a reel',
    },
  ],
  [
    'messaging',
    {
      sendMessage: 'Send a text, image, document or sticker',
      getConversation: 'Get one conversation',
      getMessages: 'Get the messages of a conversation',
      createOrGetConversation: 'Open the conversation with another member',
      deleteMessage: 'Delete a message (for me or everyone)',
      deleteConversation: 'Delete a conversation with all its messages',
      getChatBackground: 'Get the background of a chat',
      setChatBackground: 'Set chat background (color, image, gradient)',
    },
  ],
  [
    'notifications',
    {
      createNotification: 'Notify another member',
      markNotificationAsRead: 'Mark a notification as read',
      deleteNotification: 'Delete a notification',
      getUnreadNotificationsCount: 'Count the unread notifications',
      clearAllNotifications: 'Delete all notifications',
    },
  ],
  [
    'verification',
    {
      sendPhoneVerificationCode: 'Send phone verification code via SMS',
      verifyPhoneCode: 'Verify the phone number with the code',
      sendEmailVerificationCode: 'Send a verification code by e-mail',
      verifyEmailCode: 'Verify the e-mail address with the code',
      uploadIDVerification: 'Submit a government ID for review',
      uploadCoupleSelfie: 'Submit a selfie of both partners',
    },
  ],
  [
    'social',
    {
      followUser: 'Follow a member',
      unfollowUser: 'Stop following a member',
      isFollowing: 'Check whether the member follows somebody',
      blockUser: 'Block a member',
      unblockUser: 'Unblock a member',
      isBlocked: 'Check whether a member is blocked',
      reportContent: 'Report content to staff',
      reportFalseRelationship: 'Report a relationship that is not true',
    },
  ],
  [
    'relationship',
    {
      createCertificate: 'Create a certificate of the relationship',
      getCertificates: "Get the couple's certificates",
      createAnniversary: 'Add an anniversary',
      getAnniversaries: "Get the couple's anniversaries",
      createMilestone: 'Add a milestone',
      getMilestones: "Get the couple's milestones",
    },
  ],
  [
    'gamification',
    {
      getAchievements: "Get the member's achievements",
      getCoupleLevel: 'Get couple level and experience',
    },
  ],
]

/**
 * Flattens the groups into one list and gives each entry the category of its group: "user" with
 * its three keys yields three entries, all marked "user". FUNCTIONS is a list of pairs and not an
 * object keyed by category because "relationship" occurs twice; as object keys the second group
 * would replace the first. Order follows the table, so the certificates and milestones come after
 * the social functions and not beside the other relationship entries. A name used in two groups
 * would appear twice.
 */
export const getAppFunctions = (): AppFunction[] =>
  FUNCTIONS.flatMap(([category, functions]) =>
    Object.entries(functions).map(([name, description]) => ({ name, description, category })),
  )

/**
 * Takes routes and functions as one string each, separated by single spaces:
 * "/relationship/register /settings" becomes a list of two paths. Two spaces in a row, or an empty
 * string, would leave an empty entry in the list, and a line break would not separate anything.
 * Mind the order of the arguments as well: category comes second, before the description, although
 * it is last in the result.
 */
const feature = (
  name: string,
  category: string,
  description: string,
  routes: string,
  functions: string,
): AppFeature => ({ name, description, routes: routes.split(' '), functions: functions.split(' '), category })

/**
 * Every path and function name used here has its entry in getAppRoutes or FUNCTIONS. That holds by
 * careful spelling alone, so check both when editing. The names have to stay distinct even when
 * case is ignored, because getFeatureByName returns the first that fits.
 */
export const getAppFeatures = (): AppFeature[] => [
  feature(
    'Dating',
    'social',
    'Discover potential matches, swipe through profiles, create matches, send date requests',
    '/(tabs)/dating /dating/profile-setup /dating/matches /dating/filters /dating/create-date-request /dating/date-requests',
    'getDatingProfile createOrUpdateDatingProfile getDatingDiscovery likeUser passUser getMatches unmatch getDatingInterests',
  ),
  feature(
    'Relationship Management',
    'core',
    'Register relationships, verify them, end relationships with partner confirmation',
    '/relationship/register /settings',
    'createRelationship acceptRelationshipRequest rejectRelationshipRequest endRelationship confirmEndRelationship getCurrentUserRelationship',
  ),
  feature(
    'Messaging',
    'communication',
    'Chat with users, send messages, images, documents, stickers, customize backgrounds',
    '/(tabs)/messages /messages/[conversationId]',
    'sendMessage getConversation getMessages createOrGetConversation deleteMessage getChatBackground setChatBackground',
  ),
  feature(
    'Social Feed',
    'social',
    'Create posts, reels, like, comment, share content',
    '/(tabs)/feed /(tabs)/reels /post/create /reel/create',
    'createPost createReel toggleLike toggleReelLike addComment addReelComment',
  ),
  feature(
    'Verification',
    'security',
    'Verify phone, email, ID, and couple selfie for relationship verification',
    '/verification /verification/phone /verification/email /verification/id /verification/couple-selfie',
    'sendPhoneVerificationCode verifyPhoneCode sendEmailVerificationCode verifyEmailCode uploadIDVerification uploadCoupleSelfie',
  ),
  feature(
    'Notifications',
    'communication',
    'Receive and manage notifications for requests, matches, messages, and more',
    '/(tabs)/notifications',
    'createNotification markNotificationAsRead deleteNotification getUnreadNotificationsCount',
  ),
]

/** The entries of which one of the texts contains what is searched for. */
const search = <Entry>(entries: Entry[], query: string, textsOf: (entry: Entry) => string[]) =>
  entries.filter(entry => textsOf(entry).some(text => text.toLowerCase().includes(query.toLowerCase())))

/**
 * The query is looked for as one piece within one text at a time, ignoring case. So "phone
 * verification" finds the route of that name, while "verification phone" finds nothing, as no
 * single text has the words in that order. An empty query is contained in every text and returns
 * all routes; spaces around a query are not trimmed and have to match too. Roles play no part:
 * admin pages are returned like the rest, with requiresRole on the entry for the caller to act on.
 */
export const searchRoutes = (query: string) =>
  search(getAppRoutes(), query, ({ name, path, description, category }) => [
    name,
    path,
    description,
    category,
  ])

/**
 * Because the category counts as a text, "relationship" also returns createMilestone, whose name
 * and description lack the word. Matching knows no word forms: "anniversary" finds
 * createAnniversary but not getAnniversaries, while "anniversar" finds both.
 */
export const searchFunctions = (query: string) =>
  search(getAppFunctions(), query, ({ name, description, category }) => [name, description, category])

/**
 * Compares whole names, unlike the searches above: "social feed" finds Social Feed, but "feed"
 * gives null, and so does a name with a space at its end.
 */
export const getFeatureByName = (name: string): AppFeature | null =>
  getAppFeatures().find(one => one.name.toLowerCase() === name.toLowerCase()) ?? null

/**
 * Gathers the three lists and a short text about them in one object. Everything is built anew at
 * each call, so keep the result when it is needed repeatedly.
 */
export function getAppMetadata() {
  // Built once and used for both the counts and the result, so the numbers in the summary agree
  // with the lists returned beside it.
  const [routes, functions, features] = [getAppRoutes(), getAppFunctions(), getAppFeatures()]
  // Only the first line is computed; with the tables as they stand it reports 37 routes, 63
  // functions and 6 major features. The tabs, key features and roles in the other lines are typed
  // in, so a ninth tab would raise the count of routes but stay unnamed until it is added here.
  const summary = [
    `The Tethervow app has ${routes.length} routes, ${functions.length} functions, and ${features.length} major features.`,
    'Main tabs: Home, Feed, Reels, Dating, Search, Messages, Notifications, Profile.',
    'Key features: Dating discovery, Relationship management, Messaging, Social feed, Verification system, Notifications.',
    'Admin features available for admin/super_admin roles.',
  ].join('\n')
  // The summary is one string of four lines, without a line break at its end.
  return { routes, functions, features, summary }
}
