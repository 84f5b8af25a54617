/*
 * Serves account deletion, reading the environment anew for each request.
 */
import adminDeleteUser from './handler.ts'

Deno.serve(request => adminDeleteUser(request, Deno.env.toObject()))
