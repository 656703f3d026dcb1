const MAX_LENGTH = 200;

/** The first sentence of a text's first line, or that whole line if no sentence ends in it. */
export function firstLineSentence(text: string): string {
  const [line = ""] = text.trim().split("\n", 1);
  const sentence = /^.*?[.!?](?=\s|$)/.exec(line)?.[0] ?? line;
  return sentence.trim().slice(0, MAX_LENGTH);
}
