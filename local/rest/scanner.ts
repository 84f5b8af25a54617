import { malformed } from './errors'

/** Reads a parameter from left to right. */
export class Scanner {
  private at = 0

  constructor(
    readonly text: string,
    private readonly what: string,
  ) {
    // Names end up inside statements, where the database takes this character for the end.
    if (text.includes('\0')) this.fail()
  }

  get done(): boolean {
    return this.at >= this.text.length
  }

  fail(): never {
    throw malformed(this.what, this.text)
  }

  /** Steps over a token when it comes next. */
  take(token: string): boolean {
    if (!this.text.startsWith(token, this.at)) return false
    this.at += token.length
    return true
  }

  expect(token: string) {
    if (!this.take(token)) this.fail()
  }

  comesNext(token: string): boolean {
    return this.text.startsWith(token, this.at)
  }

  /** Steps over what a sticky expression matches here. */
  match(pattern: RegExp): string | undefined {
    pattern.lastIndex = this.at
    const found = pattern.exec(this.text)?.[0]
    if (found) this.at += found.length
    return found || undefined
  }

  /** A name, bare or in double quotes. */
  name(): string {
    if (this.comesNext('"')) return this.quoted()
    const name = this.match(/(?:[^\s,.:!(){}"<>=-]|-(?!>)| +(?=[^\s,.:!(){}"<>=]))+/y)?.trim()
    return name || this.fail()
  }

  quoted(): string {
    const text = this.match(/"(?:\\.|[^"\\])*"/sy) ?? this.fail()
    return text.slice(1, -1).replace(/\\(.)/gs, '$1')
  }

  end() {
    if (!this.done) this.fail()
  }
}
