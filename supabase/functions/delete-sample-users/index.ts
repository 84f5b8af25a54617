/*
 * Passes requests to delete sample members on, together with the environment.
 */
import deleteSampleUsers from './handler.ts'

Deno.serve(request => deleteSampleUsers(request, Deno.env.toObject()))
