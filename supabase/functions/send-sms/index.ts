/*
 * Starts the server for texted codes, handing over the environment.
 */
import sendSms from './handler.ts'

Deno.serve(request => sendSms(request, Deno.env.toObject()))
