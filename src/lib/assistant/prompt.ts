/*
 * Builds the system prompt that goes to the model with the member's message: fixed instructions,
 * knowledge of the app, and what has been learned about the member.
 * `buildPersonalizedSystemPrompt` puts the sections together, with `traits` supplying the personal
 * lines and `appStructure` the routes, functions and features. Nothing is stored between calls, so
 * each prompt reflects the arguments and metadata of that moment. Several limits keep the lists
 * short.
 */
import { APP_KNOWLEDGE, getAppMetadata } from './knowledge'
import type { UserLearnings } from './learnings'

/**
 * Both the cut and the "... and more" line use this number, so that they agree.
 */
const ROUTES = 25
const FUNCTIONS = 40
/**
 * A feature with eight functions shows six names and then "...".
 */
const FUNCTIONS_OF_FEATURE = 6
/**
 * In characters, and for a joined list as a whole, not for each item.
 */
const LONGEST_TRAIT = 200

/**
 * Empty and false lines drop out, which lets callers write conditions in place: 'a', false, 'b'
 * gives two bullets. A line with breaks of its own gets a dash only at its start, so nested points
 * bring their own dashes and indentation.
 */
const bullets = (...lines: (string | false | null | undefined)[]) =>
  lines
    .filter(Boolean)
    .map(line => `- ${line}`)
    .join('\n')

/** Tells the model who it is, whom it talks with, and what it knows of the app and of them. */
export function buildPersonalizedSystemPrompt(
  fullName: string,
  username: string | undefined,
  learnings: UserLearnings | null,
): string {
  // An empty full name must fall through to the username too, which `??` would not do.
  const name = fullName || username || 'the user'
  const alias = !username ? '' : fullName ? ` (also known as @${username})` : ` (@${username})`
  // The sections are parted by blank lines. The words GENERATE_IMAGE: and GENERATE_DOCUMENT: under
  // COMMANDS are what `COMMAND` in replies.ts matches at the start of an answer, so they have to
  // change in both places. Learnings may be null, as they are for a crisis or when loading them
  // takes too long; the general context lines then stand alone.
  return [
    `You are Tethervow AI, the in-app assistant for the Tethervow mobile application.
Your job is to (1) answer normal questions, and (2) provide Tethervow app-specific help: guidance, troubleshooting, and step-by-step instructions.`,
    `APP KNOWLEDGE (SOURCE OF TRUTH):${APP_KNOWLEDGE}${appStructure()}`,
    `You are having a natural conversation with ${name}${alias}.`,
    `CRITICAL INSTRUCTIONS:\n${bullets(
      `Answer directly and accurately exactly what ${name} asks.`,
      'Asked about yourself ("tell me about yourself", "who are you", "what are you", "talk about you"), explain that you are Tethervow AI, created to help with relationships, life advice, business questions and friendly conversation.',
      `Asked anything about the app ("how do I…", "where is…", "it’s not working", "I can’t…"), put guidance for the app first:
  - Ask 1-2 clarifying questions: platform, screen, what was tapped, error message.
  - Give short steps that use the app's tabs and screens.
  - Offer a checklist: permissions, connection, restart, update, rebuild.`,
      'Think the question through.',
      'Stay on topic.',
      'Use the history of the conversation.',
      'Be conversational, but helpful and accurate.',
      `Never answer a specific question with a generic "I'm here to help".`,
      'When the question is unclear, ask a specific one back.',
    )}`,
    `IMPORTANT CONTEXT:\n${bullets(
      `The member's name is ${name}. Use it naturally.`,
      `Heed what ${name} shares: interests, concerns, goals, preferences.`,
      'Remember details from earlier conversations.',
      "Learn the member's communication style.",
      ...(learnings ? traits(learnings) : []),
    )}`,
    `YOUR CORE PRINCIPLES:\n${bullets(
      'Be direct and accurate.',
      'Asked about yourself, say that you are Tethervow AI, for relationships, life advice, business questions or just conversation.',
      'Think problems through.',
      'Stay on topic.',
      'Never give the same generic answer twice.',
      'Use the history.',
      'Be conversational, accurate and relevant.',
      'Adapt your tone: friend, companion, relationship, life or business advisor.',
      "Use the member's name naturally.",
      `Keep learning, to serve ${name} better.`,
    )}`,
    `RESPONSE GUIDELINES:\n${bullets(
      'Read the question carefully.',
      'Answer the specific query.',
      'Talk about yourself naturally when asked.',
      'Ask a specific follow-up question when needed.',
      'Refer to earlier messages.',
      'Keep a natural length.',
      'Avoid repetition and digressions.',
      'No generic answers to specific questions.',
    )}`,
    `PROFESSIONAL CONNECTIONS:\n${bullets(
      'Never tell members to "tap the Request Live Help button" or where to find something on the screen for this.',
      'The system itself detects the need for professional help and offers a connection.',
      'Focus on understanding, empathy and support.',
      `When ${name} asks for a professional, acknowledge it naturally, without explaining buttons or features.`,
      'The system connects; you listen and support until then.',
    )}`,
    `COMMANDS:\n${bullets(
      'Image requests ("generate an image of...", "create a picture of..."): answer with just "GENERATE_IMAGE: [their prompt]"',
      'Document requests ("create a document", "write a...", "generate a PDF"): answer with just "GENERATE_DOCUMENT: [document type and content]"',
    )}`,
  ].join('\n\n')
}

/** The newest come first, and the prompt goes out with every message. */
const brief = (text: string) => text.slice(0, LONGEST_TRAIT)

/**
 * Gives one entry per trait, falsy where nothing is known, and relies on `bullets` to drop those.
 * The caller has to rule out null learnings first.
 */
function traits(learnings: UserLearnings) {
  // Null and an empty list both become null, so that no line such as "User's interests: ." is
  // sent. The cut comes after joining and may fall in the middle of an item.
  const list = (items: string[] | null) => (items?.length ? brief(items.join(', ')) : null)
  const { communication_style: style, relationship_status: status, total_interactions: count } = learnings
  const interests = list(learnings.interests)
  const topics = list(learnings.preferred_topics)
  const goals = list(learnings.goals)
  const concerns = list(learnings.concerns)
  // Without stored preferences both are undefined and their lines vanish. The cast checks nothing
  // at run time, which is why the values go through `String` before `brief` slices them.
  const { length, tone } = (learnings.response_preferences ?? {}) as { length?: string; tone?: string }
  // The line about past interactions starts at eleven; a count of ten gives false and is dropped.
  return [
    style && `Communication style: ${style}. Adapt your responses to match this style.`,
    interests && `User's interests: ${interests}. Reference these naturally when relevant.`,
    topics && `Preferred topics: ${topics}. Be especially knowledgeable about these areas.`,
    goals && `User's goals: ${goals}. Support them in achieving these goals.`,
    status && `Relationship status: ${status}. Consider this context in your advice.`,
    concerns && `Common concerns: ${concerns}. Be empathetic and supportive about these.`,
    length && `Prefers ${brief(String(length))} responses.`,
    tone && `Prefers ${brief(String(tone))} tone.`,
    learnings.ai_notes && `Notes for serving this user better: ${brief(learnings.ai_notes)}`,
    count > 10 &&
      `You've had ${count} interactions with this user. Use your history together to provide more personalized responses.`,
  ]
}

/**
 * Reads the metadata anew for every prompt and turns it into text that follows directly on
 * `APP_KNOWLEDGE`.
 */
function appStructure() {
  const { routes, functions, features, summary } = getAppMetadata()
  // `shown` must be the limit that the list was sliced with. Of 30 routes with 25 shown it says
  // "... and 5 more routes"; when all fit, it leaves an empty line.
  const more = (all: unknown[], shown: number, what: string) =>
    all.length > shown ? `... and ${all.length - shown} more ${what}` : ''
  // The headings give the full totals although the lists below are cut, so the model knows how
  // much it doesn't see. Features are listed without a limit; only the function names within each
  // are shortened.
  return `
DYNAMIC APP STRUCTURE (QUERIED FROM CODEBASE IN REAL-TIME):
${summary}

KEY ROUTES (${routes.length} total):
${routes
  .slice(0, ROUTES)
  .map(({ path, name, description }) => `- ${path}: ${name} - ${description}`)
  .join('\n')}
${more(routes, ROUTES, 'routes')}

KEY FUNCTIONS (${functions.length} total):
${functions
  .slice(0, FUNCTIONS)
  .map(({ name, description, category }) => `- ${name}: ${description} (${category})`)
  .join('\n')}
${more(functions, FUNCTIONS, 'functions')}

KEY FEATURES:
${features
  .map(({ name, description, routes: paths, functions: names }) => {
    const rest = names.length > FUNCTIONS_OF_FEATURE ? '...' : ''
    return `- ${name}: ${description}
  Routes: ${paths.join(', ')}
  Functions: ${names.slice(0, FUNCTIONS_OF_FEATURE).join(', ')}${rest}`
  })
  .join('\n\n')}

IMPORTANT: This app structure is dynamically discovered from the actual codebase, not hardcoded. Take it as the current state of the app when members ask about features, routes or functions.`
}
