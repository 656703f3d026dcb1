import { clipLine } from "@shared/values/one-line";
/** A thread's log. Events may have any fields, because each engine reports different ones. */
export interface InspectorLog {
  readonly entries: readonly InspectorEntry[];
  /** How many entries the thread has, loaded or not. */
  readonly total: Readonly<Record<InspectorEntry["kind"], number>>;
}

export type InspectorEntry =
  | { readonly kind: "runtime"; readonly at: number | string; readonly data: LoggedEvent }
  | { readonly kind: "native"; readonly at: number | string; readonly data: NativeMessage };

export interface LoggedEvent {
  readonly type: string;
  readonly eventId?: string;
  readonly threadId?: string;
  readonly createdAt?: string;
  readonly [field: string]: unknown;
}

/** A message between the app and the agent's runtime, in the runtime's own protocol. */
interface NativeMessage {
  /** Which side of the protocol has reported the message. */
  readonly source: string;
  readonly dir: "in" | "out";
  readonly msg: unknown;
}

type LineTone = "plain" | "boundary" | "error";

export interface InspectorLine {
  readonly key: string;
  readonly kind: InspectorEntry["kind"];
  readonly at: number | string;
  readonly tag: string;
  readonly summary: string;
  readonly tone: LineTone;
  /** The data that the expanded line shows. A list for streamed text, whose events share a line. */
  readonly data: unknown;
  readonly count: number;
}

interface EventSummary {
  readonly summary: string;
  readonly tone: LineTone;
}

/** The maximum length of a text in a summary. A longer text is cut and ends with an ellipsis. */
const MAX_LENGTH = 120;

/** Converts log entries to lines. Consecutive pieces of one stream become one line. */
export function inspectorRows(entries: readonly InspectorEntry[]): readonly InspectorLine[] {
  const lines: InspectorLine[] = [];
  let stream: StreamedText | undefined;
  for (const [index, { kind, at, data }] of entries.entries()) {
    if (kind === "native") {
      const summary = `${data.source} · ${summarizeNativeMessage(data)}`;
      const tag = data.dir === "out" ? "→ out" : "← in";
      lines.push({ key: `n${index}`, kind, at, tag, summary, tone: "plain", data, count: 1 });
      stream = undefined;
      continue;
    }
    const key = data.eventId ?? `r${index}`;
    if (data.type !== "content.delta") {
      lines.push({ key, kind, at, tag: data.type, ...summarizeRuntimeEvent(data), data, count: 1 });
      stream = undefined;
      continue;
    }
    const isContinued = stream?.kind === data.streamKind;
    if (!stream || !isContinued) stream = new StreamedText(data.streamKind);
    stream.add(data);
    const { events, summary } = stream;
    const first = isContinued ? lines.pop() : undefined;
    const line: InspectorLine = first ?? {
      key,
      kind,
      at,
      tag: data.type,
      summary,
      tone: "plain",
      data: events,
      count: 1,
    };
    lines.push({ ...line, summary, count: events.length });
  }
  return lines;
}

/** The events of one stream, and the beginning of their text on one line. */
class StreamedText {
  readonly events: LoggedEvent[] = [];
  #preview = "";
  #isSpacePending = false;
  #isCut = false;

  readonly kind: unknown;

  constructor(kind: unknown) {
    this.kind = kind;
  }

  get summary(): string {
    return `${toText(this.kind)}: ${this.#preview}${this.#isCut ? "…" : ""}`;
  }

  add(event: LoggedEvent): void {
    this.events.push(event);
    for (const character of toText(event.delta)) {
      if (this.#isCut) return;
      if (/\s/.test(character)) {
        this.#isSpacePending = this.#preview !== "";
        continue;
      }
      const added = this.#isSpacePending ? ` ${character}` : character;
      if (this.#preview.length + added.length >= MAX_LENGTH) this.#isCut = true;
      else this.#preview += added;
      this.#isSpacePending = false;
    }
  }
}

export function summarizeRuntimeEvent(event: LoggedEvent): EventSummary {
  const plainSummary = (...parts: readonly (string | undefined)[]): EventSummary => ({
    summary: joinParts(parts),
    tone: "plain",
  });
  switch (event.type) {
    case "session.started":
      return plainSummary(`session ${toText(event.sessionId) || "(none)"}`, toText(event.model));
    case "session.exited":
      return plainSummary("session exited", toText(event.reason));
    case "turn.started":
      return { summary: joinParts(["turn started", toText(event.turnId).slice(0, 8)]), tone: "boundary" };
    case "turn.retrying": {
      const seconds = Math.round(Number(event.delayMs) / 1000);
      return plainSummary(`retrying (${toText(event.reason)})`, `attempt ${toText(event.attempt)}`, `${seconds}s`);
    }
    case "turn.completed": {
      const cost = typeof event.cost === "number" ? `$${event.cost.toFixed(4)}` : "";
      const denials = Array.isArray(event.denials) ? event.denials.length : Number(event.denials ?? 0);
      const outcome = event.ok ? "turn ok" : "turn failed";
      const summary = joinParts([outcome, toText(event.stopReason), cost, denials > 0 ? `${denials} denied` : ""]);
      return { summary, tone: event.ok ? "boundary" : "error" };
    }
    case "item.started":
      return plainSummary(
        event.title ? `${toText(event.itemType)}: ${toClippedText(event.title)}` : `${toText(event.itemType)} started`,
      );
    case "item.updated":
      return plainSummary(
        `${toText(event.itemType)} updated`,
        typeof event.tokens === "number" ? `${event.tokens} tok` : undefined,
      );
    case "item.completed":
      if (event.itemType === "assistant_text") return plainSummary(`assistant: ${toClippedText(event.text)}`);
      if (event.itemType === "assistant_image") return plainSummary("assistant image generated");
      return event.ok ? plainSummary("tool ok") : { summary: "tool failed", tone: "error" };
    case "content.delta":
      return plainSummary(`${toText(event.streamKind)}: ${toClippedText(event.delta)}`);
    case "request.opened":
      return plainSummary(`${toText(event.requestType)}: ${toText(event.tool)} — ${toClippedText(event.summary)}`);
    case "request.resolved":
      return plainSummary(`resolved ${toText(event.behavior)}`, toText(event.source));
    case "thread.token-usage.updated":
      return plainSummary(`tokens in ${toText(event.input)}`, `out ${toText(event.output)}`);
    case "runtime.error":
      return { summary: `${event.setup ? "setup: " : ""}${toClippedText(event.message)}`, tone: "error" };
    default:
      return plainSummary(event.type);
  }
}

function summarizeNativeMessage({ msg }: Pick<NativeMessage, "msg">): string {
  if (typeof msg !== "object" || msg === null) return String(msg);
  const { method, event, type, subtype, message, id, result, error } = msg as Readonly<Record<string, unknown>>;
  const withId = (name: string) => (id === undefined || id === null ? name : `${name} #${toText(id)}`);
  if (typeof method === "string") return withId(method);
  if (typeof event === "string") return joinParts([event, textField(result, "status")]);
  if (typeof type === "string")
    return joinParts([type, typeof subtype === "string" ? subtype : "", textField(message, "role")]);
  if (result !== undefined) return withId("result");
  if (error !== undefined) return withId("error");
  return toClippedText(JSON.stringify(msg));
}

function toText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

function textField(record: unknown, name: string): string {
  const value = typeof record === "object" && record !== null ? Reflect.get(record, name) : undefined;
  return typeof value === "string" ? value : "";
}

function toClippedText(value: unknown): string {
  return clipLine(toText(value), MAX_LENGTH);
}

function joinParts(parts: readonly (string | undefined)[]): string {
  return parts.filter(Boolean).join(" · ");
}
