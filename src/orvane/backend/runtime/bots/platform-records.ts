import { z } from "zod";

const text = z.string().optional().catch(undefined);

export const projectSchema = z.object({
  project_id: z.string().min(1),
  name: z.string().catch(""),
  /** Only "active" ones are bots. */
  status: text,
  created_at: text,
  updated_at: text,
  last_opened_at: text,
  icon_glyph: z.object({ color: text }).optional().catch(undefined),
  /** Switches such as `warm_sessions` or `live_mockups`. */
  experimental: z.record(z.string(), z.unknown()).optional().catch(undefined),
});

export const sessionSchema = z.object({
  session_id: z.string().min(1),
  /** The title that the platform found; empty until then. */
  name: text,
  /** The title that the person gave. */
  custom_name: text,
  /** "running", "provisioning", "stopped" or another word of the platform's. */
  status: text,
  created_at: text,
  updated_at: text,
  /** "system" is hidden, "trigger" and "schedule" come from automations. */
  origin: text,
  agent_name: text,
  metadata: z.record(z.string(), z.unknown()).optional().catch(undefined),
  is_owner: z.boolean().optional().catch(undefined),
  created_by: text,
  owner_name: text,
  owner_email: text,
});

/** A project of the platform: what a bot is there. */
export type CloudProject = Readonly<z.infer<typeof projectSchema>>;

/** A session of a project: what a thread is there. */
export type CloudSession = Readonly<z.infer<typeof sessionSchema>>;

/** Reads the records of a list that carry an id; a list that is none fails. */
export function readProjects(answer: unknown): CloudProject[] {
  return readList(answer, projectSchema);
}

export function readSessions(answer: unknown): CloudSession[] {
  return readList(answer, sessionSchema);
}

export function readProject(answer: unknown): CloudProject | undefined {
  return projectSchema.safeParse(answer).data;
}

export function readSession(answer: unknown): CloudSession | undefined {
  return sessionSchema.safeParse(answer).data;
}

/** The first time that can be read, in milliseconds since the epoch. */
export function timeOf(...times: readonly (string | undefined)[]): number | undefined {
  return times.map((time) => Date.parse(time ?? "")).find((time) => !Number.isNaN(time));
}

function readList<Value>(answer: unknown, schema: z.ZodType<Value>): Value[] {
  if (!Array.isArray(answer)) throw new Error("Orvane answered with something that is not a list");
  return answer.flatMap((entry) => schema.safeParse(entry).data ?? []);
}
