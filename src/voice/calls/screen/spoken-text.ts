const REST = " The rest is in the chat.";

/** Turns markdown into a short caption. A long text ends at a sentence, if that keeps at least half of it. */
export function toSpokenText(markdown: string, maxLength = 600): string {
  const text = markdown
    .replace(/```[\s\S]*?```/g, " (code in the chat) ")
    .replace(/`([^`]*)`/g, "$1")
    .replace(/!\[[^[\]]*\]\((?:[^()]|\([^()]*\))*\)/g, "")
    .replace(/\[([^[\]]*)\]\((?:[^()]|\([^()]*\))*\)/g, "$1")
    .replace(/^#+\s*/gm, "")
    .replace(/[*_~>|]/g, "")
    .replace(/\s+/g, " ")
    .trim();
  if (text.length <= maxLength) return text;
  const cut = text.slice(0, maxLength);
  const sentenceEnd = Math.max(...[". ", "? ", "! "].map((end) => cut.lastIndexOf(end)));
  return (sentenceEnd > maxLength / 2 ? cut.slice(0, sentenceEnd + 1) : cut) + REST;
}
