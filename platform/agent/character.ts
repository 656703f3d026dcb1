/** The agent's style of writing, derived from the bot's instructions and memory. */
export interface Character {
  readonly language: "en" | "de";
  /** The name by which the agent addresses the user. */
  readonly callsThem: string | undefined;
  readonly signOff: string | undefined;
}

export function characterFrom(instructions: string): Character {
  return {
    language: /\banswer(?:s|ing)? (?:me |them )?in german\b/i.test(instructions) ? "de" : "en",
    callsThem: lastMatch(/\bcall (?:me|them) ["“]?([^\n".,;“”]+)/gi, instructions)?.trim(),
    signOff: lastMatch(/\bsign off with ["“]([^"“”]+)["”]/gi, instructions),
  };
}

/** Returns the last match: later lines override earlier ones, and the memory follows the instructions. */
function lastMatch(pattern: RegExp, text: string): string | undefined {
  return [...text.matchAll(pattern)].at(-1)?.[1];
}
