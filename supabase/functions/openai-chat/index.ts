/*
 * Serves the handler and hands it the environment with each request.
 */
import openaiChat from './handler.ts'

Deno.serve(request => openaiChat(request, Deno.env.toObject()))
