/** The status of a tool turn. "info" is an interim report. */
export type CallToolStatus = "called" | "info" | "error" | "done";

/** An utterance in a live call or, with `tool`, a tool's result. */
export interface CallTurn {
  readonly id: string;
  readonly role: "user" | "assistant";
  readonly text: string;
  /** The turn's position in the call. */
  readonly sequence: number;
  /** Whether the text is final. It is false while the user's speech is still being transcribed. */
  readonly final?: boolean;
  readonly tool?: {
    readonly name: string;
    readonly images: readonly string[];
    readonly status: CallToolStatus;
  };
}

export interface CallTranscript {
  readonly agentName: string;
  readonly minutes: number;
  readonly lines: readonly CallLine[];
}

export interface CallLine {
  /** The speaker's name: "You" for the user, or the tool's name for a tool. */
  readonly speaker: string;
  readonly you: boolean;
  readonly tool: boolean;
  readonly text: string;
  readonly images: readonly string[];
}

export interface EndedCall {
  readonly agentName: string;
  readonly turns: readonly CallTurn[];
  /** The start and end of the call, in milliseconds since the epoch. */
  readonly startedAt: number;
  readonly endedAt: number;
}

const MICROPHONE = "🎙️";
const TOOL_MARK = " (Sonvik tool)";
const CLOSING = "(That was our Live call. Carry on from it here and do anything I asked for in it.)";
const MINUTE_MS = 60_000;
const LABEL_MAX = 80;
const INDENT = "  ";

/** Matches the text of a turn in which speech recognition found no words. */
const NOISE_TAG_PATTERN = /^\[(?:inaudible|unintelligible|silence|no speech|music|noise)\]\.?$/i;

const HEADER_PATTERN = new RegExp(`^${MICROPHONE}\\s*(?:Live|Voice) call with (.+) · (\\d+) min\\s*$`);
const CLOSING_PATTERN = /^[_(].*that was our (?:live|voice) call.*[_)]$/i;
const SPEAKER_PATTERN = /^(?:\*\*)?([^:*]{1,80}?):(?:\*\*)?\s+(.*)$/;
const URL_PATTERN = /^https?:\/\/\S+$/;

function isNoiseTag(text: string): boolean {
  return NOISE_TAG_PATTERN.test(text.trim());
}

/** Formats a whole call as one message for the bot. `parseCallTranscript` parses it. */
export function formatCallTranscript({ agentName, turns, startedAt, endedAt }: EndedCall): string {
  const minutes = Math.max(1, Math.round((endedAt - startedAt) / MINUTE_MS));
  const agentLabel = toLabel(agentName);
  const entries: { readonly label: string; readonly isTool: boolean; text: string }[] = [];
  for (const { role, text: said, tool } of [...turns].sort((one, other) => one.sequence - other.sequence)) {
    const text = said.trim();
    if (tool) {
      if (!text && tool.images.length === 0) continue;
      const lines = [text || "Result", ...tool.images];
      entries.push({ label: toLabel(tool.name) + TOOL_MARK, isTool: true, text: lines.join("\n") });
      continue;
    }
    if (!text || isNoiseTag(text)) continue;
    const label = role === "user" ? "You" : agentLabel;
    const last = entries.at(-1);
    if (last && !last.isTool && last.label === label) last.text += ` ${text}`;
    else entries.push({ label, isTool: false, text });
  }
  // Only the first line of an entry is not indented, so no text can be mistaken for the next speaker.
  const lines = entries.map(({ label, text }) => `${label}: ${text.replace(/(?<!\s)\s*\n\s*/g, `\n${INDENT}`)}`);
  return [`${MICROPHONE} Live call with ${agentName} · ${minutes} min`, "", ...lines, "", CLOSING].join("\n");
}

/** Removes colons, which end a label, and asterisks, which are parsed as emphasis around it. */
function toLabel(name: string): string {
  return (
    name
      .replace(/[:*\s]+/g, " ")
      .trim()
      .slice(0, LABEL_MAX)
      .trim() || "Bot"
  );
}

/**
 * Parses a message with a call transcript; undefined for any other text. The older "Voice call" format is accepted too.
 */
export function parseCallTranscript(text: string): CallTranscript | undefined {
  if (!text.trimStart().startsWith(MICROPHONE)) return undefined;
  const [first = "", ...rest] = text.replaceAll("\r\n", "\n").split("\n");
  const [, agentName, minutes] = HEADER_PATTERN.exec(first.trim()) ?? [];
  if (!agentName) return undefined;
  const lines: CallLine[] = [];
  for (const line of rest) {
    const trimmed = line.trim();
    if (!trimmed || CLOSING_PATTERN.test(trimmed)) continue;
    const last = lines.at(-1);
    const isIndented = /^\s/.test(line);
    const [, label, said = ""] = (!isIndented && SPEAKER_PATTERN.exec(trimmed)) || [];
    if (label) lines.push(parseCallLine(label.trim(), said.trim()));
    else if (last && isIndented && URL_PATTERN.test(trimmed)) {
      lines[lines.length - 1] = { ...last, images: [...last.images, trimmed] };
    } else if (last) lines[lines.length - 1] = { ...last, text: `${last.text}\n${trimmed}` };
  }
  return { agentName, minutes: Number(minutes), lines };
}

function parseCallLine(label: string, text: string): CallLine {
  const tool = label.endsWith(TOOL_MARK.trim());
  const you = label === "You" || label === "Me";
  if (!tool) return { speaker: you ? "You" : label, you, tool, text, images: [] };
  const speaker = label.slice(0, -TOOL_MARK.trim().length).trim();
  return URL_PATTERN.test(text)
    ? { speaker, you, tool, text: "Result", images: [text] }
    : { speaker, you, tool, text, images: [] };
}
