import type { Learned } from './weights'

let learned: Learned | undefined
let loading: Promise<void> | undefined

export const learnedWeights = () => learned

/** Apart from everything else, as nobody needs it to sign in. After a failure it can be asked for again. */
export function loadWeights(): Promise<void> {
  loading ??= import('./weights.json')
    .then(file => {
      learned = file.default
    })
    .catch(error => {
      console.warn('What was learned about danger is missing:', (error as Error).message)
      loading = undefined
    })
  return loading
}
