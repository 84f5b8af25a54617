/*
 * Serves the traits handler; the environment is passed in, not global.
 */
import aiTraits from './handler.ts'

Deno.serve(request => aiTraits(request, Deno.env.toObject()))
