/**
 * Quotes one message of an earlier conversation in a prompt. Indents the lines that look like the start of another
 * message: a bot may have copied them from a web page, and "Me:" would make them the user's own words.
 */
export function quoteMessage(speaker: "Me" | "You" | "Design agent", text: string): string {
  return `${speaker}: ${text.replace(/\n(?=(?:Me|You|Design agent):)/g, "\n  ")}`;
}
