const SAID_BEFORE = String.raw`(?:(?:i|i['’]ve|ive)\s+(?:said|told\s+you)\s+(?:to\s+)?)?`;
const STOP_WORD = "(?:stop|sotp|stpo|stp|halt|abort|cancel|quit|enough)";
const FILLERS = String.raw`(?:\s+(?:it|now|that|this|please|pls|everything|all|right\s+now))*`;

const STOP_PHRASE_PATTERN = new RegExp(`^\\s*${SAID_BEFORE}(?:please\\s+)?${STOP_WORD}${FILLERS}[\\s.!]*$`, "i");

/** Whether a message asks for nothing but an end of what the bot does. */
export function isStopRequest(text: string): boolean {
  return STOP_PHRASE_PATTERN.test(text);
}
