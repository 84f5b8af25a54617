import learned from './weights.json'

export type Learned = typeof learned

/** What was learned. In a browser it arrives a moment after the member; until then only plain statements are heard. */
export const learnedWeights = (): Learned | undefined => learned

export const loadWeights = async () => {}
