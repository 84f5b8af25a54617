/*
 * Chooses a stored procedure by the argument names that were sent and builds the one SQL statement
 * that calls it. `chooseProcedure` picks the overload or throws, and `call` then writes the text
 * around it. The statement yields the JSON body, the number of rows in it and a total. Procedures
 * that return rows are read through `Reader`, as a table is; plain values get a shorter query.
 */
import { typeList } from './body'
import { RestError } from './errors'
import { embedsOf, type Rows } from './query'
import { MAX_ROWS, Reader, type Source } from './read'
import type { Procedure, Schema } from './schema'
import { quote, Statement, tableName } from './statement'

export interface Call {
  procedure: Procedure
  /** The named arguments as one JSON object. */
  args: string
  /**
   * The names that were sent. Arguments that are not among them are left out of the call.
   */
  given: string[]
}

/** Finds the procedure whose arguments fit the names that were sent. */
export function chooseProcedure(schema: Schema, name: string, given: string[]): Procedure {
  // An overload fits when it knows each name that was sent and misses none that it requires. With
  // `given` as `['a']`, `f(a, b optional)` fits, while `f(a, b)` and `f()` don't.
  const fitting = (schema.procedures.get(name) ?? []).filter(
    ({ args }) =>
      given.every(key => args.some(arg => arg.name === key)) &&
      args.every(arg => arg.optional || given.includes(arg.name)),
  )
  const [procedure] = fitting
  if (!procedure) throw unknownProcedure(schema, name, given)
  // Names alone can't separate `f(a)` from `f(a, b optional)` when only `a` was sent, so the
  // client gets the candidates instead of a guess.
  if (fitting.length > 1) {
    const candidates = fitting.map(signature).join(', ')
    throw new RestError(
      300,
      'PGRST203',
      `Could not choose the best candidate function between: ${candidates}`,
      null,
      'Try renaming the parameters or the function itself in the database so function overloading can be resolved',
    )
  }
  return procedure
}

const signature = ({ name, args }: Procedure) =>
  `public.${name}(${args.map(arg => `${arg.name} => ${arg.type}`).join(', ')})`

function unknownProcedure(schema: Schema, name: string, given: string[]) {
  const wanted =
    given.length > 0 ? `public.${name}(${given.join(', ')})` : `public.${name} without parameters`
  // Only the first overload of the same name is offered as a hint; a name that is wholly unknown
  // gets none.
  const [other] = schema.procedures.get(name) ?? []
  return new RestError(
    404,
    'PGRST202',
    `Could not find the function ${wanted} in the schema cache`,
    `Searched for the function ${wanted}, but no matches were found in the schema cache.`,
    other
      ? `Perhaps you meant to call the function public.${name}(${other.args.map(arg => arg.name).join(', ')})`
      : null,
  )
}

export function call(
  schema: Schema,
  { procedure, args, given }: Call,
  rows: Rows,
  counted: boolean,
): Statement {
  const statement = new Statement()
  // Leaving an argument out of the call, rather than passing null, lets the database use its
  // default.
  const passed = procedure.args.filter(arg => given.includes(arg.name))
  const list = passed.map(
    arg => `${arg.variadic ? 'variadic ' : ''}${quote(arg.name)} => x.${quote(arg.name)}`,
  )
  // The JSON arguments become one typed row `x`, which must stand before the call that reads
  // `x."name"`. Without arguments there is no `x` at all.
  const input =
    passed.length > 0 ? `json_to_record(${statement.bind(args)}) as x(${typeList(passed)}), lateral ` : ''
  const from = `${input}${tableName(procedure.name)}(${list.join(', ')})`

  // Plain values have no columns to select or filter, so `rows` and `counted` play no part in this
  // branch.
  if (!procedure.rows) {
    statement.text = procedure.returnsSet
      ? `select coalesce(json_agg(r.value), '[]')::text, count(*)::text, count(*)::text
         from (select value from ${from} as r(value) limit ${MAX_ROWS}) r`
      : `select ${procedure.isVoid ? 'null' : "coalesce(to_json(r.value)::text, 'null')"}, '1', '1' from ${from} as r(value)`
    return statement
  }

  // What the procedure locked stays locked until its answer is complete, so nobody may make one row take long.
  if (!procedure.returnsSet && (rows.filters.length > 0 || embedsOf(rows).length > 0)) {
    throw new RestError(400, 'PGRST100', 'The answer of this procedure takes no filters and no embedded rows')
  }
  const { columns, relation, declared } = procedure.rows
  const reader = new Reader(schema, statement)
  const result: Source = { alias: 'result', name: procedure.name, columns, computed: new Set(), relation }
  const names = declared ? `(${[...columns.keys()].map(quote).join(', ')})` : ''
  // Named once and read by name, so that the procedure runs once whatever is asked of its rows.
  const called = `with result as (select r.* from ${from} as r${names})`
  const answer = reader.select(rows, result, 'result')
  // Counts the same `result` that is read, so the total needs no second run of the procedure.
  const total = counted ? `(${reader.count(rows, result, 'result')})::text` : 'null'
  // A procedure that returns no set answers with an object, hence the first element of the list.
  // With no row `json_agg` is null, and the text `null` is sent.
  const body = procedure.returnsSet ? `coalesce(json_agg(r), '[]')` : `coalesce(json_agg(r) -> 0, 'null')`
  statement.text = `${called} select ${body}::text, count(*)::text, ${total} from (${answer}) r`
  return statement
}
