/*
 * Starts the server for mailed codes, handing over the environment.
 */
import sendEmail from './handler.ts'

Deno.serve(request => sendEmail(request, Deno.env.toObject()))
