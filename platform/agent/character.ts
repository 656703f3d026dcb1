/** The agent's manner of speaking, derived from the bot's instructions and memory. */
export interface Character {
  readonly language: "en" | "de";
  /** The name by which the agent addresses the user. */
  readonly callsThem: string | undefined;
  readonly signOff: string | undefined;
}

export function characterFrom(instructions: string): Character {
  return {
    language: /\banswer(?:s|ing)? (?:me |them )?in german\b/i.test(instructions) ? "de" : "en",
    callsThem: /\bcall (?:me|them) ["“]?([^\n".,;“”]+)/i.exec(instructions)?.[1]?.trim(),
    signOff: /\bsign off with ["“]([^"“”]+)["”]/i.exec(instructions)?.[1],
  };
}
