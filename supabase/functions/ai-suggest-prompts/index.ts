/*
 * Hands each request for a prompt suggestion to the staff-only handler.
 */
import suggestPrompts from './handler.ts'

Deno.serve(request => suggestPrompts(request, Deno.env.toObject()))
