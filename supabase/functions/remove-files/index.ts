/*
 * Runs the file removal handler on requests that Deno receives.
 */
import removeFiles from './handler.ts'

Deno.serve(request => removeFiles(request, Deno.env.toObject()))
