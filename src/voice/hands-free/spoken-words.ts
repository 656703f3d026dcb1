const SPOKEN_YES_PATTERN = /^(?:yes|yeah|yep|yup|sure|ok|okay|go ahead|do it|allow|approved?|fine|please do)\b/i;
const SPOKEN_NO_PATTERN = /^(?:no|nope|don['’]?t|do not|stop|deny|denied|cancel|never|skip it)\b/i;
/** Matches words that make a yes doubtful, as in "OK, what does it delete?" or "OK, not now". */
const DOUBT =
  /\?|\b(?:no|not|nope|don['’]?t|stop|deny|denied|cancel|never|skip it|wait|hold on|let me|later|if|but|what|why|which|who|how|where)\b/i;

/** Reads a spoken answer to a permission request. Undefined if it is neither a clear yes nor a no. */
export function spokenDecision(text: string): "allow" | "deny" | undefined {
  const said = text.trim();
  if (SPOKEN_YES_PATTERN.test(said)) return DOUBT.test(said) ? undefined : "allow";
  return SPOKEN_NO_PATTERN.test(said) ? "deny" : undefined;
}

export interface Addressed {
  readonly text: string;
  /** Whether the text names a member or everyone. */
  readonly addressed: boolean;
}

/** Turns a spoken address, such as "Hey Ann, …", into the mention that a group understands. */
export function parseAddressing(spoken: string, members: readonly { readonly name: string }[]): Addressed {
  const text = spoken.trim();
  const names = members.map(({ name }) => name).sort((one, other) => other.length - one.length);
  const mentions = ["everyone\\b", ...names.map((name) => `${escapePattern(name)}(?=[\\s,.!?:;]|$)`)];
  if (new RegExp(`(?:^|\\s)@(?:${mentions.join("|")})`, "i").test(text)) return { text, addressed: true };

  const addressees = [["everyone", "everyone|everybody|all"], ...names.map((name) => [name, escapePattern(name)])];
  for (const [mention, pattern] of addressees) {
    const match = new RegExp(`^(?:hey\\s+)?(?:${pattern})(?:$|[\\s,:-]+(.*)$)`, "is").exec(text);
    if (match) return { text: `@${mention} ${match[1] ?? ""}`.trim(), addressed: true };
  }
  return { text, addressed: false };
}

function escapePattern(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
}
