import { createContext } from 'react'

/** Sends the form around a control; without one there is nothing to send. */
export const FormContext = createContext<(() => void) | undefined>(undefined)
