/** What the hosted service's runtime offers the few lines that serve a function there. */
declare const Deno: {
  serve(handler: (request: Request) => Response | Promise<Response>): void
  env: { toObject(): Record<string, string> }
}
