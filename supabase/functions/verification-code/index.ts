/*
 * Lets members request codes over HTTP through the imported handler.
 */
import verificationCode from './handler.ts'

Deno.serve(request => verificationCode(request, Deno.env.toObject()))
