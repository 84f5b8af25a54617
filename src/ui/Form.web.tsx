import { type FormEvent, type ReactNode, useRef } from 'react'
import { FormContext } from './formContext'
import { space } from './metrics'

interface Props {
  onSubmit: () => void
  children: ReactNode
}

/** A real form: Enter sends it from any field, and password managers know it for one. */
export function Form({ onSubmit, children }: Props) {
  const form = useRef<HTMLFormElement>(null)
  const submit = (event: FormEvent) => {
    event.preventDefault()
    onSubmit()
  }

  return (
    <FormContext value={() => form.current?.requestSubmit()}>
      <form
        ref={form}
        noValidate
        onSubmit={submit}
        style={{ display: 'flex', flexDirection: 'column', gap: space.l }}
      >
        {children}
        <input type="submit" hidden />
      </form>
    </FormContext>
  )
}
