import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { build } from 'esbuild'
import { WIDE_WINDOW } from '../../src/ui/metrics'

/**
 * Draws the landing screen into the page of an exported app, as a phone and as a wide window show it.
 *
 * Run as `tsx scripts/landing/draw.ts dist`.
 */
async function draw(folder: string) {
  const compiled = path.join(folder, 'landing.cjs')
  await build({
    entryPoints: [path.join(__dirname, 'Drawing.tsx')],
    outfile: compiled,
    bundle: true,
    platform: 'node',
    jsx: 'automatic',
    logLevel: 'warning',
    define: {
      'process.env.NODE_ENV': '"production"',
      __DEV__: 'false',
    },
    resolveExtensions: ['.web.tsx', '.web.ts', '.tsx', '.ts', '.web.js', '.js', '.json'],
    mainFields: ['browser', 'module', 'main'],
    alias: { 'react-native': 'react-native-web' },
    plugins: [
      {
        name: 'no browser',
        setup: ({ onResolve, onLoad }) => {
          // Only a browser knows how large its people want text.
          onLoad({ filter: /textScale\.web\.ts$/ }, () => ({ contents: 'export const textScale = 1' }))
          // Only a press would ask for it.
          onResolve({ filter: /^expo-router/ }, () => ({ path: 'router', namespace: 'none' }))
          onLoad({ filter: /.*/, namespace: 'none' }, () => ({
            contents: 'export const router = {}; export const useIsFocused = () => true',
          }))
        },
      },
    ],
  })
  const { drawLanding } = require(path.resolve(compiled)) as typeof import('./Drawing')
  rmSync(compiled)

  const phone = drawLanding(390)
  const { markup: wide, styles } = drawLanding(WIDE_WINDOW)
  const page = path.join(folder, 'index.html')
  const html = readFileSync(page, 'utf8')
  const place = '<!-- landing -->'
  if (!html.includes(place)) throw new Error('The page has no place for the landing screen.')
  const drawing =
    `<div id="landing" hidden><div class="narrow">${phone.markup}</div><div class="wide">${wide}</div></div>` +
    `<style>@media (min-width: ${WIDE_WINDOW}px) { #landing > .narrow { display: none } }` +
    `@media (max-width: ${WIDE_WINDOW - 0.02}px) { #landing > .wide { display: none } }</style>` +
    `<script>${SHOW}</script>`
  writeFileSync(
    page,
    html.replace('</head>', () => `${styles}</head>`).replace(place, () => drawing),
  )
}

/** Visitors see it at once, members never. With larger text it would not be what the app draws. A press waits for the app. */
const SHOW = `{
  const landing = document.getElementById('landing')
  let isVisitor = true
  try {
    isVisitor = !Object.keys(localStorage).some(key => /^sb-.+-auth-token$/.test(key))
  } catch {}
  const { fontSize } = getComputedStyle(document.documentElement)
  if (location.pathname === '/' && isVisitor && fontSize === '16px') landing.hidden = false
  else landing.remove()
  landing.addEventListener('click', ({ target }) => {
    const button = target.closest('button, [role=button]')
    if (button) landing.dataset.pressed = button.textContent
  })
}`

void draw(process.argv[2] ?? 'dist')
