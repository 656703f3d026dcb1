import type { DesignEngineInfo } from "@shared/design-agent/engines";
import { CLI_AGENT } from "@shared/design-agent/engines";
import { isRecord } from "@shared/values/is-record";
import { lastSegment } from "@shared/values/last-segment";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { DESIGN_AGENT_GUIDE } from "../guide";

const MODELS = [
  { id: "sonnet", label: "Sonnet", detail: "Fast and capable. Good for most designs." },
  { id: "opus", label: "Opus", detail: "Most capable. Best for whole pages and redesigns." },
  { id: "haiku", label: "Haiku", detail: "Fastest. Good for small tweaks." },
] as const;

export const CLAUDE_ENGINE: DesignEngineInfo = { id: CLI_AGENT, label: "Claude Code", models: MODELS };

const READING_TOOLS = "Read,Glob,Grep";
/** The tools that the agent may use. There is no shell, no web access, and no tool server of the user's. */
const TOOLS = `${READING_TOOLS},Edit,Write`;
const SESSION_ID = /^[0-9a-f-]{8,64}$/i;
const MAX_PATTERN = 40;

export type ClaudeEvent =
  | { readonly type: "session"; readonly sessionId: string }
  | { readonly type: "text"; readonly text: string }
  | { readonly type: "step"; readonly label: string; readonly readsFile?: string | undefined }
  | { readonly type: "result"; readonly sessionId: string | undefined; readonly error: string | null };

export function claudeArgs({ model, sessionId }: { model: string | null; sessionId: string | null }): string[] {
  const chosen = MODELS.find(({ id }) => id === model)?.id ?? "sonnet";
  return [
    "-p",
    ...["--output-format", "stream-json", "--verbose"],
    ...["--model", chosen],
    // This mode allows changes only in the design's folder. If Edit and Write were also listed as allowed tools, a
    // design with a misleading text could make the agent change any file of the user's.
    ...["--permission-mode", "acceptEdits"],
    ...["--tools", TOOLS, "--allowedTools", READING_TOOLS],
    "--strict-mcp-config",
    // Ignore the settings in the design's folder: a design can come from another person, and its settings can name
    // commands to run.
    ...["--setting-sources", "user"],
    ...["--append-system-prompt", DESIGN_AGENT_GUIDE],
    ...(sessionId && SESSION_ID.test(sessionId) ? ["--resume", sessionId] : []),
  ];
}

const text = z.string().optional().catch(undefined);
const record = z.object({
  type: z.string(),
  subtype: text,
  session_id: text,
  is_error: z.unknown().optional(),
  result: text,
  message: z
    .object({ content: z.array(z.unknown()).catch([]) })
    .optional()
    .catch(undefined),
});

/** Parses one line of the agent's output. Returns no events for lines that are irrelevant to the turn. */
export function parseClaudeLine(line: string): ClaudeEvent[] {
  const { data } = record.safeParse(tryParseJson(line));
  const sessionId = data?.session_id;
  if (data?.type === "system") {
    return data.subtype === "init" && sessionId ? [{ type: "session", sessionId }] : [];
  }
  if (data?.type === "assistant") return (data.message?.content ?? []).flatMap(eventsOfBlock);
  if (data?.type !== "result") return [];
  const error = data.is_error ? data.result || "The agent stopped with an error." : null;
  return [{ type: "result", sessionId, error }];
}

function eventsOfBlock(block: unknown): ClaudeEvent[] {
  if (!isRecord(block)) return [];
  if (block.type === "text" && typeof block.text === "string" && block.text.trim())
    return [{ type: "text", text: block.text }];
  if (block.type !== "tool_use") return [];
  const [tool, input] = [String(block.name), isRecord(block.input) ? block.input : {}];
  const readsFile = /^(?:Read|Edit|MultiEdit)$/.test(tool) ? lastSegment(String(input.file_path)) : undefined;
  return [{ type: "step", label: stepLabel(tool, input), readsFile }];
}

function stepLabel(tool: string, input: Readonly<Record<string, unknown>>): string {
  const verbs: Readonly<Record<string, string>> = {
    Edit: "Edited",
    MultiEdit: "Edited",
    Write: "Wrote",
    Glob: "Searched",
    Grep: "Searched",
  };
  const verb = Object.hasOwn(verbs, tool) ? verbs[tool] : tool;
  const path = input.file_path ?? input.path;
  if (typeof path === "string") return `${verb} ${lastSegment(path)}`;
  return typeof input.pattern === "string" ? `${verb} for ${input.pattern.slice(0, MAX_PATTERN)}` : `${verb}`;
}
