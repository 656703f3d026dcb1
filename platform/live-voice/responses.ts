/** The stand-in's response to a sentence. `tool` names a tool of the live-voice service, which is called first. */
export interface VoiceResponse {
  readonly text: string;
  readonly tool?: ToolRun;
}

export interface ToolRun {
  readonly name: string;
  readonly arguments: Readonly<Record<string, string>>;
  readonly result: unknown;
  readonly images?: readonly string[];
}

/** The tools that the bot can use during a call. Only calls through the player page have them. */
export interface Tools {
  search(query: string): readonly { readonly title: string; readonly content: string }[];
  readonly pictureUrl: string;
}

export const GREETING = "Hello. This is the local stand-in for Sonvik. I repeat what I hear.";

const TENS = ["", "", "twenty", "thirty", "forty"];
const ONES = [
  "",
  ..."one two three four five six seven eight nine ten eleven twelve thirteen fourteen".split(" "),
  ..."fifteen sixteen seventeen eighteen nineteen".split(" "),
];

/** Returns a rule-based response to the transcribed text. `instructions` are the bot's instructions for the call. */
export function responseTo(heard: string, instructions: string, tools?: Tools): VoiceResponse {
  const text = heard.toLowerCase();
  // The patterns also match common misrecognitions of these sentences.
  if (/\b(?:who|you) are you\b/.test(text)) return { text: `I am ${nameIn(instructions)}.` };
  if (/\bwhat did (?:i|die) (?:write|right)\b/.test(text)) {
    const written = lastWrittenMessage(instructions);
    return { text: written ? `You wrote: ${written}` : "You have not written anything in this thread." };
  }
  if (/\bto fifty\b/.test(text))
    return { text: Array.from({ length: 50 }, (_, index) => numberInWords(index + 1)).join(", ") };
  if (tools && /\ba picture\b/.test(text)) return pictureResponse(tools);
  const [, query] = /\bsearch for (.+)/.exec(text) ?? [];
  if (tools && query) return search(query, tools);
  return { text: `You said: ${heard}` };
}

function nameIn(instructions: string): string {
  return /speak in the first person as (.{1,200})\.$/m.exec(instructions)?.[1] ?? "your bot";
}

function lastWrittenMessage(instructions: string): string | undefined {
  return Array.from(instructions.matchAll(/^- Person: (.+)$/gm)).at(-1)?.[1];
}

function numberInWords(number: number): string {
  if (number === 50) return "fifty";
  return ONES[number] ?? [TENS[Math.floor(number / 10)], ONES[number % 10]].filter(Boolean).join(" ");
}

function pictureResponse({ pictureUrl }: Tools): VoiceResponse {
  const prompt = "Hills in the evening";
  return {
    text: "Here is a picture of hills in the evening.",
    tool: {
      name: "generate_image",
      arguments: { prompt },
      result: { kind: "generated_image", prompt },
      images: [pictureUrl],
    },
  };
}

function search(query: string, tools: Tools): VoiceResponse {
  const found = tools.search(query);
  const [first] = found;
  return {
    text: first ? `I found this: ${first.title}. ${firstSentence(first.content)}` : `I found nothing about ${query}.`,
    tool: {
      name: "search_google_serp",
      arguments: { query },
      result: { answer: found.map(({ title, content }) => `${title}: ${content}`).join("\n") || "No pages found." },
    },
  };
}

function firstSentence(text: string): string {
  return /^.*?[.!?](?=\s|$)/.exec(text)?.[0] ?? text;
}
