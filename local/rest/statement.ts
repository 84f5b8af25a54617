import pg from 'pg'

/** One SQL statement as it is put together: text, and the values that travel beside it. */
export class Statement {
  text = ''
  readonly values: string[] = []
  private aliases = 0

  /** Places a value; the database learns its type from where it stands. */
  bind(value: string): string {
    this.values.push(value)
    return `$${this.values.length}`
  }

  alias(): string {
    return `t${this.aliases++}`
  }
}

export const quote = pg.escapeIdentifier
export const tableName = (name: string) => `public.${quote(name)}`

/** An array in the database's own text form. */
export const arrayText = (members: string[]) =>
  `{${members.map(member => `"${member.replace(/[\\"]/g, '\\$&')}"`).join(',')}}`
