import type { CallToolStatus, CallTurn } from "@shared/voice/call-transcript";
import { z } from "zod";
import type { LiveCallState } from "../call-engine";

const IMAGES_MAX = 12;
const TOOL_TEXT_MAX = 4000;

const optionalText = z.string().optional().catch(undefined);
const level = z.number().catch(0);
const flag = z.boolean().catch(false);
const unknownRecord = z.record(z.string(), z.unknown()).catch({});

const playerTurn = z.object({
  id: optionalText,
  role: z.string().catch(""),
  text: z.string().catch(""),
  final: z.boolean().optional().catch(undefined),
});

const toolEvent = z.object({
  type: z.literal("sonvik:tool"),
  id: optionalText,
  name: optionalText,
  status: optionalText,
  arguments: unknownRecord,
  result: z.unknown().optional(),
  error: z.unknown().optional(),
  text: optionalText,
  images: z.array(z.unknown()).catch([]),
});

/** The messages of the player's page. Fields of the wrong type count as missing. */
export const playerMessage = z.discriminatedUnion("type", [
  z.object({ type: z.literal("sonvik:result"), id: z.string(), ok: flag, error: optionalText }),
  z.object({ type: z.literal("sonvik:ready") }),
  z.object({ type: z.literal("sonvik:ended") }),
  z.object({ type: z.literal("sonvik:levels"), output: level, input: level, speaking: flag, userSpeaking: flag }),
  z.object({ type: z.literal("sonvik:transcript"), turns: z.array(playerTurn.catch(playerTurn.parse({}))).catch([]) }),
  toolEvent,
  z.object({ type: z.literal("sonvik:settings"), settings: z.object({ input_mode: optionalText }).catch({}) }),
  z.object({ type: z.literal("sonvik:credits"), remaining: z.number().optional().catch(undefined) }),
  z.object({ type: z.literal("sonvik:error"), message: optionalText, error: optionalText }),
]);

export type PlayerMessage = z.infer<typeof playerMessage>;
export type PlayerTurn = z.infer<typeof playerTurn>;
export type PlayerToolEvent = z.infer<typeof toolEvent>;

/** Replaces the spoken turns with the player's list, which always covers the whole call. Tool turns stay. */
export function applyPlayerTranscript(state: LiveCallState, listed: readonly PlayerTurn[]): LiveCallState {
  const spoken = listed.flatMap(({ id, role, text, final }, index): CallTurn[] => {
    if (role !== "user" && role !== "assistant") return [];
    const isUnfinished = role === "user" && final === false;
    return [{ id: id ?? `t${index}`, role, text: text.trim(), sequence: index, ...(isUnfinished && { final }) }];
  });
  const caption = listed.findLast(({ role, final }) => role === "assistant" && final === false);
  const tools = state.turns.filter(({ tool }) => tool);
  return {
    ...state,
    speaking: caption?.text.trim() ?? "",
    turns: [...spoken, ...tools].sort((one, other) => one.sequence - other.sequence),
    nextSequence: spoken.length,
  };
}

/** Adds a tool's activity to the turns, after the last spoken one. */
export function applyPlayerToolEvent(state: LiveCallState, event: PlayerToolEvent): LiveCallState {
  const { turns } = state;
  const id = `tool:${event.id || turns.length}`;
  const earlier = turns.find((turn) => turn.id === id);
  const isOver = earlier?.tool?.status === "done" || earlier?.tool?.status === "error";
  if (isOver && event.status === "info") return state;

  const images = [...new Set([...(earlier?.tool?.images ?? []), ...toolImageUrls(event.images)])].slice(0, IMAGES_MAX);
  const text = describeToolEvent(event).slice(0, TOOL_TEXT_MAX);
  if (!text && images.length === 0) return state;
  const spokenLast = Math.max(-1, ...turns.filter(({ tool }) => !tool).map(({ sequence }) => sequence));
  const turn: CallTurn = {
    id,
    role: "assistant",
    text,
    sequence: earlier?.sequence ?? spokenLast + 0.5,
    tool: { name: toolDisplayName(event.name ?? ""), images, status: statusOf(event) },
  };
  return { ...state, turns: earlier ? turns.map((other) => (other === earlier ? turn : other)) : [...turns, turn] };
}

function statusOf({ status }: PlayerToolEvent): CallToolStatus {
  return status === "called" || status === "error" || status === "info" ? status : "done";
}

/** Describes a tool's activity or result in one or more lines. Empty if the event has no details. */
function describeToolEvent(event: Omit<PlayerToolEvent, "type" | "id" | "name" | "images">): string {
  const { status, result } = event;
  const text = event.text?.trim() ?? "";
  if (status === "error") {
    const message = textOf(event.error) ?? textOf(fieldsOf(event.error).message);
    return message?.trim() ? `Failed: ${message}` : "Failed.";
  }
  if (status === "called" || status === "info") {
    const { query, prompt, question, topic } = event.arguments;
    const subject = textOf(query ?? prompt ?? question ?? topic);
    if (subject?.trim()) return status === "called" ? `Working on: ${subject}` : subject;
    return text || (status === "called" ? "Working…" : "");
  }
  const fields = fieldsOf(result);
  if (fields.kind === "generated_image" && typeof fields.prompt === "string") return `Made an image: ${fields.prompt}`;
  const found = [fields.answer, fields.summary, fields.text, fields.output, result]
    .map((value) => textOf(value)?.trim())
    .find(Boolean);
  if (found) return found;
  const isText = typeof result === "string";
  return result === undefined || result === null || isText ? text : (JSON.stringify(result) ?? text);
}

function textOf(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}

function fieldsOf(value: unknown): Readonly<Record<string, unknown>> {
  return unknownRecord.parse(value);
}

const TOOL_DISPLAY_NAMES = new Map([
  ["generate_image", "Image"],
  ["search_google_serp", "Web search"],
  ["get_latest_news", "News"],
  ["run_signal_orchestration", "Research"],
  ["live_research", "Research"],
  ["scan_image", "Picture"],
  ["consult_course_library", "Library"],
  ["compute_with_code", "Code"],
]);

export function toolDisplayName(name: string): string {
  const key = name.trim();
  const words = key.replace(/[_-]+/g, " ").trim();
  return TOOL_DISPLAY_NAMES.get(key) ?? (words ? words.charAt(0).toUpperCase() + words.slice(1) : "Sonvik tool");
}

/** The web addresses in a list of addresses or records with a `url`. */
function toolImageUrls(images: readonly unknown[]): readonly string[] {
  return images
    .map((image) => textOf(image) ?? textOf(fieldsOf(image).url) ?? "")
    .filter((url) => /^https?:\/\//i.test(url))
    .slice(0, IMAGES_MAX);
}
