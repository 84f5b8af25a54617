/*
 * Builds a text with the links to a post or reel and tries the ways to pass it on in turn: the
 * share sheet, then the clipboard, then a dialog that says why neither worked. Only a completed
 * share answers true; a copied link counts as false, and the member learns of it from a dialog.
 */
import { setStringAsync } from 'expo-clipboard'
import { Platform, Share } from 'react-native'
import { alert } from '#/lib/dialogs'
import { buildPostLink, buildReelLink } from '#/lib/links'
import { settings } from '#/lib/settings'
import { firstCharacters } from '#/lib/text'

interface Shared {
  kind: 'post' | 'reel'
  id: string
  text: string
  author: string
}

/** Offers the system's share sheet, or else copies the links. True when the member shared. */
export async function share({ kind, id, text, author }: Shared) {
  const links = kind === 'post' ? buildPostLink(id) : buildReelLink(id)
  // The dots are added whether or not anything was cut: `Hi` gives `Hi...`. `empty` takes the
  // place of a missing text and gets none.
  const opening = (empty: string) => (text ? `${firstCharacters(text, 100)}...` : empty)
  const linkLines = `Open in app: ${links.app}\nOr in browser: ${links.web}`
  const message = `${opening(`View this ${kind} in Tethervow`)}\n\n${linkLines}\nDownload Tethervow: ${settings.downloadUrl}`
  const Kind = kind === 'post' ? 'Post' : 'Reel'

  try {
    if (canShare()) {
      // Browsers answer nothing once it is shared, and raise an abort when it is dismissed.
      const url = Platform.OS === 'web' ? links.web : links.app
      // Android's sheet takes no `url`, so there the links arrive only as part of `message`.
      const sheet = await Share.share({ message, url, title: `${Kind} by ${author}` })
      return !sheet || sheet.action === Share.sharedAction
    }
    // If the clipboard rejects here, the `catch` below takes over and tries once more with the
    // shorter text.
    if (await copyToClipboard(message)) alert('Copied!', `${Kind} link copied to clipboard.`)
    else alert('Share Unavailable', 'Sharing is not available on this device.')
  } catch (error) {
    if ((error as Error | undefined)?.name === 'AbortError') return false
    console.error(`Share ${kind} error:`, error)
    // A second failure becomes false, so that it leads to one of the dialogs below instead of
    // rejecting `share`.
    const copied = await copyToClipboard(`${opening(`View this ${kind}`)}\n\n${linkLines}`).catch(() => false)
    if (copied) alert('Link copied', `Share was not available. ${Kind} link copied to clipboard.`)
    else if (isShareRefusedError(error)) {
      alert(
        'Share unavailable',
        `Your browser or device denied the share. You can copy the link from the ${kind} instead.`,
      )
    } else alert('Share Error', `Unable to share ${kind}. Please try again.`)
  }
  return false
}

const canShare = () => Platform.OS !== 'web' || typeof navigator.share === 'function'

/** False where there is no clipboard. */
const copyToClipboard = async (text: string) =>
  (Platform.OS !== 'web' || Boolean(navigator.clipboard)) && setStringAsync(text)

/**
 * Goes by name or wording, since a refusal can come in several forms. A thrown string has neither
 * `name` nor `message` and is searched itself: "Failed to execute 'share' on 'Navigator'" matches
 * by its last two words in quotes.
 */
export function isShareRefusedError(error: unknown) {
  if (!error) return false
  const { name, message } = error as Partial<Error>
  const text = String(message || error).toLowerCase()
  return (
    name?.toLowerCase() === 'notallowederror' ||
    text.includes('permission denied') ||
    text.includes('notallowederror') ||
    (text.includes('share') && text.includes('navigator'))
  )
}
