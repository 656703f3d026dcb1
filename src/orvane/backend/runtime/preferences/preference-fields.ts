import { z } from "zod";
import { APPROVAL_LEVELS } from "@/lib/approvals/approval-mode";

const text = z.string().optional().catch(undefined);
const textOrNone = z.string().nullable().optional().catch(undefined);
const texts = z.array(z.string()).readonly().optional().catch(undefined);
const flag = z.boolean().optional().catch(undefined);
const time = z.number().optional().catch(undefined);
/** A word that this version does not know must not loosen anything. */
const approvalMode = z.enum(APPROVAL_LEVELS).optional().catch("ask");

const folder = z.object({ id: z.string(), name: z.string().catch("Folder"), emoji: text });

const executionTarget = z.discriminatedUnion("target", [
  z.object({ target: z.literal("cloud"), setAt: time }),
  z.object({
    target: z.literal("computer"),
    deviceId: z.string(),
    deviceName: z.string().catch(""),
    workingDirectory: text,
    additionalFolders: texts,
    setAt: time,
  }),
]);

/** What the person's other devices get too. */
const syncedFields = {
  color: text,
  mascotExpression: textOrNone,
  mascotBody: text,
  mascotStyle: textOrNone,
  mascotProp: textOrNone,
  pinned: flag,
  hidden: flag,
  /** The team that the bot is filed under. */
  section: text,
  title: text,
  description: text,
  /** The folders of its threads, in their order. */
  folders: z.array(folder).readonly().optional().catch(undefined),
  threadFolders: byThread(z.string()),
  notifications: flag,
  speakReplies: flag,
  keepGoing: flag,
  voice: text,
  approvalMode,
  autoApprove: flag,
  /** Tools that are never asked about again. */
  alwaysAllow: texts,
  skillsAllExcept: z
    .object({ except: z.array(z.string()), known: z.array(z.string()) })
    .optional()
    .catch(undefined),
  threadApprovals: byThread(z.object({ approvalMode, autoApprove: flag, alwaysAllow: texts })),
  threadModels: byThread(z.object({ model: z.string(), effort: text, variant: text })),
  /** The pinned message of a thread. */
  threadPins: byThread(z.string()),
  /** The message that each reply answers, by the reply's id. */
  threadReplies: byThread(z.record(z.string(), z.string())),
  threadExecution: byThread(executionTarget),
};

const preferences = z.object({
  ...syncedFields,
  avatarUrl: textOrNone,
  avatarCrop: text,
  approvalRules: z
    .record(z.string(), z.enum(["ask", "allow", "block"]))
    .optional()
    .catch(undefined),
  computerAutoRun: flag,
  /** When each archived thread was archived. */
  threadArchived: byThread(z.number()),
  /** Threads with a reply that the person has not seen. */
  threadUnread: byThread(z.literal(true)),
});

/** What the person chose for one bot and its threads. Everything may be missing. */
export type BotPrefs = Readonly<z.infer<typeof preferences>>;

export const SYNCED_BOT_FIELDS: readonly string[] = Object.keys(syncedFields);

/** Reads stored preferences. A field that cannot be read counts as missing. */
export function readPreferenceFields(stored: object): BotPrefs {
  return preferences.parse(stored);
}

/** Values by thread id. One that cannot be read does not touch the others. */
function byThread<Value>(value: z.ZodType<Value>) {
  return z.record(z.string(), value.optional().catch(undefined)).optional().catch(undefined);
}
