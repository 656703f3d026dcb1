/**
 * The backup of a whole team, as the self-hosted edition saves it. Such a backup cannot be restored here; it is
 * validated for its preview.
 */
import { MASCOT_COLOR_NAMES } from "@shared/bots/appearance";
import { BACKUP_FORMAT } from "@shared/recipes/recipe";
import { z } from "zod";
import { utf8ByteLength } from "@/lib/text/utf8";

/** The largest file that the team library reads. */
export const TEAM_IMPORT_MAX_BYTES = 50 * 1024 * 1024;

const SOUL_MAX_BYTES = 24_000;
const LONG_TEXT = 2_000_000;

const key = z.string().min(1).max(200);
const name = z.string().trim().min(1).max(200);
const timestamp = z.number().min(0);
const textUpTo = (maximum: number) => z.string().max(maximum);

const message = z.object({
  id: key,
  role: z.enum(["bot", "user"]),
  text: textUpTo(LONG_TEXT),
  at: timestamp,
  parentId: key.nullable(),
  replyToId: key.optional(),
  from: z.object({ botId: key, name, color: textUpTo(40) }).optional(),
  peerPost: z.object({ unattended: z.boolean().optional() }).optional(),
});

const task = z.object({
  key,
  title: textUpTo(2000),
  createdAt: timestamp,
  titleFromFirstMessage: z.literal(true).optional(),
  openedBy: z.object({ botId: key, name, at: timestamp, kind: z.enum(["pair", "work"]).optional() }).optional(),
  closedBy: z.object({ botId: key, name, at: timestamp }).optional(),
  activeLeafId: key.nullable(),
  messages: z.array(message).max(100_000),
});

/** The fields that bots and rooms share. */
const conversationOwner = z.object({
  key,
  name,
  section: textUpTo(200).optional(),
  activeTask: key,
  tasks: z.array(task).min(1).max(10_000),
});

const noteNamed = (fileName: RegExp) => z.object({ name: z.string().regex(fileName), text: textUpTo(LONG_TEXT) });

const bot = conversationOwner.extend({
  title: textUpTo(2000),
  description: textUpTo(200_000),
  soul: z
    .string()
    .refine((soul) => utf8ByteLength(soul) <= SOUL_MAX_BYTES, "standing instructions must be at most 24000 bytes")
    .optional(),
  color: z.enum(MASCOT_COLOR_NAMES),
  mascotExpression: textUpTo(80).optional(),
  mascotBody: textUpTo(40).optional(),
  chiefOfStaff: z.boolean(),
  hidden: z.boolean(),
  playbooks: z
    .array(
      z.object({
        key,
        name,
        summary: textUpTo(24_000),
        triggers: z.array(textUpTo(2000)).max(100),
        instructions: textUpTo(200_000),
      }),
    )
    .max(200),
  memory: z
    .object({
      file: textUpTo(LONG_TEXT),
      topics: z.array(noteNamed(/^\w[\w .-]{0,199}\.md$/)).max(1000),
      logs: z.array(noteNamed(/^\d{4}-\d{2}-\d{2}\.md$/)).max(10_000),
    })
    .optional(),
});

const room = conversationOwner.extend({
  memberIds: z.array(key).max(200),
  /** A direct conversation between two bots. */
  dm: z.boolean(),
  bulletin: textUpTo(200_000),
  defaultResponder: z.discriminatedUnion("kind", [
    z.object({ kind: z.literal("member"), botId: key }),
    z.object({ kind: z.literal("everyone") }),
    z.object({ kind: z.literal("mentions") }),
  ]),
});

const routine = z.object({
  name,
  prompt: z.string().trim().min(1).max(200_000),
  target: z.enum(["bot", "room-goal"]),
  botId: key,
  groupId: key.optional(),
  runOn: z.enum(["nibb", "cloud"]),
  schedule: z.discriminatedUnion("type", [
    z.object({ type: z.literal("once"), at: timestamp }),
    z.object({
      type: z.literal("daily"),
      time: z.string().regex(/^(?:[01]\d|2[0-3]):[0-5]\d$/),
      weekdays: z.array(z.int().min(0).max(6)).min(1).max(7),
    }),
    z.object({
      type: z.literal("interval"),
      everyMinutes: z.int().min(5).max(1440),
      anchorAt: z.int().min(0).max(8.64e15),
    }),
  ]),
  durationMinutes: z.number().positive(),
  timeoutMinutes: z.int().min(5).max(240).optional(),
});

const backupSchema = z.object({
  format: z.literal(BACKUP_FORMAT),
  version: z.literal(1),
  name,
  exportedAt: timestamp,
  warnings: z.array(textUpTo(2000)).max(4000).default([]),
  bots: z.array(bot).min(1).max(200),
  groups: z.array(room).max(2000),
  routines: z.array(routine).max(2000),
});

export type TeamBackup = z.infer<typeof backupSchema>;
type Task = z.infer<typeof task>;

/** Validates a parsed backup. Throws a user-facing error for the first problem. */
export function validateBackupFile(value: unknown): TeamBackup {
  const result = backupSchema.safeParse(value);
  if (!result.success) {
    const [problem] = result.error.issues;
    rejectFile(`${problem?.path.join(".") || "file"}: ${problem?.message}`);
  }
  const backup = result.data;
  const { bots, groups, routines } = backup;
  const botKeys = requireDistinctKeys(bots, "bot key");
  requireDistinctKeys(groups, "room key");
  checkLeads(bots);
  for (const group of groups) checkRoom(group, botKeys);
  checkRoutines(routines, botKeys, new Map(groups.map((group) => [group.key, group])));
  for (const { tasks, activeTask } of [...bots, ...groups]) {
    if (!requireDistinctKeys(tasks, "task key").has(activeTask)) rejectFile("unknown active task");
    for (const conversation of tasks) checkConversation(conversation);
  }
  return backup;
}

/**
 * Checks that each team has at most one lead, which must not be archived. All bots without a section count as one team.
 */
function checkLeads(bots: TeamBackup["bots"]): void {
  const ledSections = new Set<string>();
  for (const { chiefOfStaff, hidden, section = "" } of bots) {
    if (!chiefOfStaff) continue;
    if (hidden || ledSections.has(section.trim())) {
      rejectFile("a section must have at most one visible Chief of Staff");
    }
    ledSections.add(section.trim());
  }
}

function checkRoom({ memberIds, defaultResponder, dm, tasks }: z.infer<typeof room>, bots: ReadonlySet<string>): void {
  if (!memberIds.every((id) => bots.has(id))) rejectFile("unknown room member");
  const members = requireDistinct(memberIds, "room member");
  if (defaultResponder.kind === "member" && !members.has(defaultResponder.botId)) {
    rejectFile("room responder is not a member");
  }
  if (dm && (members.size !== 2 || tasks.length !== 1)) rejectFile("invalid direct-message room");
}

function checkRoutines(
  routines: TeamBackup["routines"],
  bots: ReadonlySet<string>,
  rooms: ReadonlyMap<string, z.infer<typeof room>>,
): void {
  for (const { botId, target, runOn, groupId = "" } of routines) {
    if (!bots.has(botId)) rejectFile("unknown routine bot");
    if (target === "bot") continue;
    if (runOn !== "nibb") rejectFile("room goals must run on this computer");
    const goalRoom = rooms.get(groupId);
    if (!goalRoom || goalRoom.dm || !goalRoom.memberIds.includes(botId)) {
      rejectFile("unknown routine room or coordinator");
    }
  }
}

/** Checks the references between messages. A parent must come before its children; a reply can refer to any message. */
function checkConversation({ messages, activeLeafId }: Task): void {
  const ids = requireDistinct(
    messages.map(({ id }) => id),
    "message key",
  );
  const earlier = new Set<string>();
  for (const { id, parentId, replyToId } of messages) {
    if (parentId !== null && !earlier.has(parentId)) rejectFile("invalid conversation branch");
    if (replyToId !== undefined && !ids.has(replyToId)) rejectFile("unknown reply");
    earlier.add(id);
  }
  if (activeLeafId !== null && !ids.has(activeLeafId)) rejectFile("unknown conversation head");
}

function requireDistinctKeys(entries: readonly { readonly key: string }[], what: string): ReadonlySet<string> {
  return requireDistinct(
    entries.map((entry) => entry.key),
    what,
  );
}

function requireDistinct(values: readonly string[], what: string): ReadonlySet<string> {
  const known = new Set(values);
  if (known.size < values.length) rejectFile(`duplicate ${what}`);
  return known;
}

function rejectFile(problem: string): never {
  throw new Error(`Invalid backup: ${problem}`);
}
