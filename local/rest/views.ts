interface Described {
  oid: string
  /** A view's stored query tree; null for tables. */
  definition: string | null
  columns: { number: number; name: string }[]
}

/**
 * For every relation, which of its columns shows which column of a base table: `"<table oid>.<number>"` → name.
 * Views on views are followed down to the table.
 */
export function columnOrigins(relations: Described[]): Map<string, Map<string, string>> {
  const byOid = new Map(relations.map(relation => [relation.oid, relation]))
  const sources = new Map<string, Map<number, string>>()

  function sourcesOf(oid: string): Map<number, string> {
    const known = sources.get(oid)
    if (known) return known
    const found = new Map<number, string>()
    sources.set(oid, found)
    const relation = byOid.get(oid)
    if (relation && relation.definition === null) {
      for (const { number } of relation.columns) found.set(number, `${oid}.${number}`)
    }
    for (const entry of targets(relation?.definition ?? '')) {
      const source = sourcesOf(entry.table).get(entry.column)
      if (source) found.set(entry.number, source)
    }
    return found
  }

  return new Map(
    relations.map(({ oid, columns }) => {
      const found = sourcesOf(oid)
      const names = columns.flatMap(({ number, name }) => {
        const source = found.get(number)
        return source ? [[source, name] as const] : []
      })
      return [oid, new Map(names)]
    }),
  )
}

/** The result columns of the outermost query that are plain columns of a relation. */
function targets(tree: string) {
  const found: { number: number; table: string; column: number }[] = []
  for (const entry of nodesAtDepth(tree, 2)) {
    if (!entry.startsWith('TARGETENTRY')) continue
    const field = (name: string) => Number(entry.match(new RegExp(`:${name} (\\d+)`))?.[1] ?? 0)
    const column = field('resorigcol')
    if (column > 0) found.push({ number: field('resno'), table: String(field('resorigtbl')), column })
  }
  return found
}

/** Nodes are written as `{NAME :field value …}`. Gives those at one depth, without the nodes inside them. */
function nodesAtDepth(tree: string, wanted: number): string[] {
  const nodes: string[] = []
  let depth = 0
  let text = ''
  // A backslash takes the next character's meaning away.
  for (const [piece] of tree.matchAll(/\\.|[{}]|[^\\{}]+/gs)) {
    if (piece === '{') {
      depth++
      if (depth === wanted) text = ''
    } else if (piece === '}') {
      if (depth === wanted) nodes.push(text)
      depth--
    } else if (depth === wanted) text += piece
  }
  return nodes
}
