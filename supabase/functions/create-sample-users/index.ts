/*
 * Serves the adding of sample members, one handler call per request.
 */
import createSampleUsers from './handler.ts'

Deno.serve(request => createSampleUsers(request, Deno.env.toObject()))
