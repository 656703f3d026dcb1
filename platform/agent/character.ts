/** How a bot's instructions, and what it remembers, make the agent speak. */
export interface Character {
  readonly language: "en" | "de";
  /** What it calls the person. */
  readonly callsThem: string | undefined;
  readonly signOff: string | undefined;
}

export function characterFrom(instructions: string): Character {
  return {
    language: /\banswer(?:s|ing)? (?:me |them )?in german\b/i.test(instructions) ? "de" : "en",
    callsThem: /\bcall (?:me|them) ["“]?([^\n".,;“”]+)/i.exec(instructions)?.[1]?.trim(),
    signOff: /\bsign off with ["“]([^"”]+)["”]/i.exec(instructions)?.[1],
  };
}
