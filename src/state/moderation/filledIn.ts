/** A warning's template as members read it. Only the first of each placeholder is filled. */
export const filledIn = (template: string, words: string, severity: string) =>
  // By function: in a plain replacement "$&" would mean something.
  template.replace('{trigger_words}', () => words).replace('{severity}', () => severity)
