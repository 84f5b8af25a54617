/*
 * Answers chat requests through the handler, with the environment as plain object.
 */
import aiChat from './handler.ts'

Deno.serve(request => aiChat(request, Deno.env.toObject()))
