/*
 * Answers the database's push requests, with settings read per request.
 */
import push from './handler.ts'

Deno.serve(request => push(request, Deno.env.toObject()))
