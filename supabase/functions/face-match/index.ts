/*
 * Serves all face actions at one endpoint; the body's `action` chooses.
 */
import faceMatch from './handler.ts'

Deno.serve(request => faceMatch(request, Deno.env.toObject()))
