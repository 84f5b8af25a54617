const BROWSER_DEFAULT = 16

/** How much larger the person reading has set their browser's text. */
export const textScale =
  Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / BROWSER_DEFAULT
