import type { ReactNode } from 'react'
import type { Role } from '#/state/records'
import { useApp } from '#/state/store'
import { EmptyState } from '#/ui/EmptyState'
import { Screen } from '#/ui/Screen'
import { isAtLeast } from './roles'

interface Props {
  /** The screen's name, which everybody may know. */
  title: string
  /** Who may use it. */
  text?: string
  /** The least role that gets in. */
  atLeast: Role
  children: ReactNode
}

/** Stands around a staff screen. For anybody else the screen isn't even made, so it asks the backend for nothing. */
export function StaffGate({ title, text, atLeast, children }: Props) {
  const own = useApp(state => state.currentUser?.role)
  if (isAtLeast(own, atLeast)) return children
  return (
    <Screen title={title}>
      <EmptyState icon="shield-outline" tone="danger" title="Access Denied" text={text} />
    </Screen>
  )
}
