/*
 * Stacks its children with even gaps and shares `onSubmit` through `FormContext`, from which a
 * `Field` inside takes it for the enter key.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { FormContext } from './formContext'
import { space } from './metrics'

interface Props {
  /** What Enter and the `submit` button do. */
  onSubmit: () => void
  children: ReactNode
}

export function Form({ onSubmit, children }: Props) {
  return (
    <FormContext value={onSubmit}>
      <View style={{ gap: space.l }}>{children}</View>
    </FormContext>
  )
}
