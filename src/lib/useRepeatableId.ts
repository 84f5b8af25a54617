import { useRef } from 'react'
import { newId } from './newId'

/**
 * Gives ids for what a form sends. The same content sent again, after its answer got lost, keeps its id, so that the
 * backend stores it once. Changed content gets another.
 */
export function useRepeatableId() {
  const last = useRef({ id: '', content: '' })
  return (content: unknown) => {
    const text = JSON.stringify(content)
    if (last.current.content !== text) last.current = { id: newId(), content: text }
    return last.current.id
  }
}
