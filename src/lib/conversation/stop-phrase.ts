const REPETITION_PREFIX = String.raw`(?:(?:i|i['’]ve|ive)\s+(?:said|told\s+you)\s+(?:to\s+)?)?`;
const STOP_WORD = "(?:stop|sotp|stpo|stp|halt|abort|cancel|quit|enough)";
const FILLERS = String.raw`(?:\s+(?:it|now|that|this|please|pls|everything|all|right\s+now))*`;

const STOP_PHRASE_PATTERN = new RegExp(`^\\s*${REPETITION_PREFIX}(?:please\\s+)?${STOP_WORD}${FILLERS}[\\s.!]*$`, "i");

/** Whether the whole message is just a request to stop. */
export function isStopRequest(text: string): boolean {
  return STOP_PHRASE_PATTERN.test(text);
}
