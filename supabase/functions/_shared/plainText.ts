/** Members read replies as they are written, so the marks of Markdown go and what they enclose stays. */
export const toPlainText = (markdown: string) =>
  markdown
    .replace(/^ *```.*\n?/gm, '')
    .replace(/^ *([-*_])( *\1){2,} *$/gm, '')
    .replace(/!?\[([^\]\n]+)\]\((https?:[^\s)]+)[^)\n]*\)/g, (_, name, address) =>
      name === address ? address : `${name}: ${address}`,
    )
    .replace(/^ *(#{1,6}|>) +/gm, '')
    .replace(/^( *)[*+] +/gm, '$1- ')
    .replace(/(?<!\w)(\*\*\*|\*\*)(\S|\S.*?\S)\1(?!\w)/g, '$2')
    .replace(/(?<![\w*])\*([^\s*]|[^\s*][^*\n]*[^\s*])\*(?![\w*])/g, '$1')
    .replace(/(?<![\w/])(__?)([^\s_]|[^\s_][^_\n]*[^\s_])\1(?!\w|\.\w)/g, '$2')
    .replace(/~~([^~\n]+)~~/g, '$1')
    .replace(/`([^`\n]+)`/g, '$1')
    // Of tables, the line under the head goes, and cells stand beside each other.
    .replace(/^ *\|[ :|-]*-{2}[ :|-]*\n?/gm, '')
    .replace(/^ *\| *(.*\S) *\| *$/gm, (_, cells) => cells.split(/ *\| */).join(' · '))
    .replace(/\n{3,}/g, '\n\n')
    .trim()
