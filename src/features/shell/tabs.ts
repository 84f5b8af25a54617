import type { IconName } from '#/ui/iconProps'

export interface Tab {
  /** The screen's route in the tab group. */
  name: string
  title: string
  icon: IconName
  /** While its screen is open. */
  openIcon: IconName
}

/** The tabs in their order. One shows once its screen exists. */
export const tabs: Tab[] = [
  { name: 'home', title: 'Home', icon: 'home-outline', openIcon: 'home' },
  { name: 'feed', title: 'Feed', icon: 'heart-outline', openIcon: 'heart' },
  { name: 'reels', title: 'Reels', icon: 'film-outline', openIcon: 'film' },
  { name: 'dating', title: 'Dating', icon: 'sparkles-outline', openIcon: 'sparkles' },
  { name: 'search', title: 'Search', icon: 'search-outline', openIcon: 'search' },
  { name: 'notifications', title: 'Notify', icon: 'notifications-outline', openIcon: 'notifications' },
  { name: 'messages', title: 'Messages', icon: 'chatbox-outline', openIcon: 'chatbox' },
  { name: 'profile', title: 'Profile', icon: 'person-outline', openIcon: 'person' },
]
