/*
 * Passes requests to the picture handler, together with the process's environment.
 */
import openaiImage from './handler.ts'

Deno.serve(request => openaiImage(request, Deno.env.toObject()))
