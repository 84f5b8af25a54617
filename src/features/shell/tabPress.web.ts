import type { GestureResponderEvent, PressableProps } from 'react-native'

/** In the browser a tab is a link: it can be opened beside this page, and its address copied. */
export function tabPress(name: string, focused: boolean, open: () => void): PressableProps {
  const press = (event: GestureResponderEvent) => {
    const { metaKey, ctrlKey, shiftKey } = event as unknown as MouseEvent
    if (metaKey || ctrlKey || shiftKey) return
    event.preventDefault()
    open()
  }
  return {
    role: 'link',
    href: `/${name}`,
    'aria-current': focused ? 'page' : undefined,
    onPress: press,
  } as PressableProps
}
