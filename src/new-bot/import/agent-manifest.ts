/** The manifest of an archive in which another app exports its agents. */
import { isRecord } from "@shared/values/is-record";
import { parseJson } from "@shared/values/parse-json";
import { z } from "zod";
import type { Schedule } from "@/lib/records/routine";

export const AGENT_IMPORT_MANIFEST = "orvane-import.json";
const AGENT_IMPORT_FORMAT = "orvane-agent-import";

const IMPORT_MAX_AGENTS = 25;
const IMPORT_MAX_ROUTINES = 25;
const IMPORT_MAX_MEMORIES = 200;
const IMPORT_MAX_SKILLS = 40;
const MEMORY_LENGTH_MAX = 2000;
const INSTRUCTIONS_LENGTH_MAX = 50_000;

const AGENT_KEY_PATTERN = /^[A-Za-z0-9][A-Za-z0-9_-]{0,63}$/;
const SKILL_PATH_PATTERN = /\/skills\/([a-z0-9][a-z0-9-]{0,63})\/SKILL\.md$/;

interface ImportRoutine {
  readonly name: string;
  readonly instruction: string;
  readonly active: boolean;
  readonly schedule: Schedule;
}

/** An agent as the manifest describes it. Its paths lie in the agent's own folder of the archive. */
export interface ManifestAgent {
  readonly key: string;
  readonly name: string;
  readonly title: string;
  readonly instructions: string;
  readonly avatarPath: string | undefined;
  readonly skillPaths: readonly string[];
  readonly routines: readonly ImportRoutine[];
  readonly memories: readonly string[];
  /** The folder of its working files, with a slash at the end. */
  readonly filesPrefix: string | undefined;
}

export interface AgentManifest {
  /** The name of the app that the agents come from. */
  readonly source: string;
  readonly agents: readonly ManifestAgent[];
  /** Messages for the user about parts that were skipped. */
  readonly warnings: readonly string[];
}

const text = (maximum = Number.POSITIVE_INFINITY) =>
  z
    .string()
    .transform((value) => value.trim().slice(0, maximum))
    .catch("");
const list = z.array(z.unknown()).catch([]);

const manifestSchema = z.object({ source: z.string().catch("another app"), agents: list });
const agentSchema = z.object({
  key: text()
    .refine((key) => AGENT_KEY_PATTERN.test(key))
    .catch(""),
  name: text(80),
  title: text(120),
  instructions: text(),
  avatar: z.unknown().optional(),
  skills: list,
  routines: list,
  memories: list,
  files: z.unknown().optional(),
});
const routineSchema = z.object({
  name: text(80),
  instruction: text(),
  active: z
    .unknown()
    .optional()
    .transform((active) => active !== false),
  schedule: z.unknown().optional(),
});
const scheduleSchema = z.object({ cron: text(), timezone: z.string().catch(""), once: z.string().catch("") });

/** Throws a user-facing error if no agent can be imported. */
export function parseAgentImportManifest(json: string): AgentManifest {
  const document = parseJson(json.replace(/^\uFEFF/, ""), `${AGENT_IMPORT_MANIFEST} is not valid JSON.`);
  if (!isRecord(document) || document.format !== AGENT_IMPORT_FORMAT) {
    throw new Error(
      `This zip is not an Orvane agent export (${AGENT_IMPORT_MANIFEST} has no "format": "${AGENT_IMPORT_FORMAT}").`,
    );
  }
  const { version } = document;
  if (version !== 1) {
    const shown = typeof version === "string" ? version : (JSON.stringify(version) ?? "unknown");
    throw new Error(`This export is version ${shown}; this app reads version 1. Update Orvane.`);
  }
  const { source, agents: entries } = manifestSchema.parse(document);
  if (entries.length === 0) throw new Error("The export has no agents in it.");

  const warnings: string[] = [];
  const agents = new Map<string, ManifestAgent>();
  for (const [index, entry] of entries.slice(0, IMPORT_MAX_AGENTS).entries()) {
    const fields = agentSchema.parse(isRecord(entry) ? entry : {});
    if (fields.key && fields.name && !agents.has(fields.key)) agents.set(fields.key, readAgent(fields, warnings));
    else warnings.push(`Agent ${index + 1} was skipped: it needs a unique key and a name.`);
  }
  if (entries.length > IMPORT_MAX_AGENTS) warnings.push(`Only the first ${IMPORT_MAX_AGENTS} agents are imported.`);
  if (agents.size === 0) throw new Error("No agent in the export could be imported.");
  return { source, agents: [...agents.values()], warnings };
}

/** Parses a schedule: five cron fields or a future time. Returns undefined for anything else. */
export function parseImportSchedule(value: unknown, now = Date.now()): Schedule | undefined {
  const { cron, timezone, once } = scheduleSchema.parse(isRecord(value) ? value : {});
  if (cron && cron.split(/\s+/).length === 5) {
    const timeZone = timezone || Intl.DateTimeFormat().resolvedOptions().timeZone;
    return { type: "cron", expression: cron, timeZone };
  }
  const at = Date.parse(once);
  return at > now ? { type: "once", at } : undefined;
}

/** A skill's name: the folder that directly contains its `SKILL.md`. */
export function skillNameOf(path: string): string {
  return SKILL_PATH_PATTERN.exec(path)?.[1] ?? "";
}

function readAgent(fields: z.infer<typeof agentSchema>, warnings: string[]): ManifestAgent {
  const { key, name, title, instructions, avatar, files } = fields;
  const isOwnPath = (path: unknown): path is string =>
    typeof path === "string" && path.startsWith(`agents/${key}/`) && !path.includes("..") && !path.includes("\\");
  const warn = (problem: string) => warnings.push(`${name}: ${problem}; skipped.`);

  const hasAvatar = isOwnPath(avatar);
  if (!hasAvatar && avatar !== undefined && avatar !== null) warn("the avatar path is outside its folder");
  /** The first entries of a list, with a warning if there are more. */
  const limit = <Entry>(entries: readonly Entry[], maximum: number, noun: string): readonly Entry[] => {
    if (entries.length > maximum) warnings.push(`${name}: only the first ${maximum} ${noun} are imported.`);
    return entries.slice(0, maximum);
  };
  const skillPaths = limit(fields.skills, IMPORT_MAX_SKILLS, "skills").filter((path): path is string => {
    const isValid = isOwnPath(path) && skillNameOf(path) !== "";
    if (!isValid) warn(`skill "${path}" is not agents/${key}/skills/<name>/SKILL.md`);
    return isValid;
  });
  const routines = limit(fields.routines, IMPORT_MAX_ROUTINES, "routines").flatMap((entry) => {
    const routine = routineSchema.parse(isRecord(entry) ? entry : {});
    const schedule = parseImportSchedule(routine.schedule);
    if (routine.name && routine.instruction && schedule) return { ...routine, schedule };
    warn(`routine "${routine.name || "?"}" needs a name, an instruction and a schedule`);
    return [];
  });
  const memories = limit(
    fields.memories.flatMap((memory) => (typeof memory === "string" && memory.trim()) || []),
    IMPORT_MAX_MEMORIES,
    "memories",
  );
  if (memories.some(({ length }) => length > MEMORY_LENGTH_MAX))
    warnings.push(`${name}: memories with more than ${MEMORY_LENGTH_MAX} characters are cut there.`);
  if (instructions.length > INSTRUCTIONS_LENGTH_MAX)
    warnings.push(`${name}: the instructions are cut after ${INSTRUCTIONS_LENGTH_MAX} characters.`);
  return {
    ...{ key, name, title, skillPaths, routines },
    instructions: instructions.slice(0, INSTRUCTIONS_LENGTH_MAX),
    memories: memories.map((memory) => memory.slice(0, MEMORY_LENGTH_MAX)),
    avatarPath: hasAvatar ? avatar : undefined,
    filesPrefix: isOwnPath(files) ? files.replace(/\/?$/, "/") : undefined,
  };
}
