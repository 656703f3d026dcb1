import { z } from "zod";
import { APPROVAL_LEVELS } from "@/lib/approvals/approval-mode";
import { optionalFlag, optionalText } from "../../platform/lenient-fields";

const textOrNone = z.string().nullable().optional().catch(undefined);
const texts = z.array(z.string()).readonly().optional().catch(undefined);
const time = z.number().optional().catch(undefined);
/** Parses an approval level. An unknown value means the strictest level, "ask". */
const approvalMode = z.enum(APPROVAL_LEVELS).optional().catch("ask");

const folder = z.object({ id: z.string(), name: z.string().catch("Folder"), emoji: optionalText });

const executionTarget = z.discriminatedUnion("target", [
  z.object({ target: z.literal("cloud"), setAt: time }),
  z.object({
    target: z.literal("computer"),
    deviceId: z.string(),
    deviceName: z.string().catch(""),
    workingDirectory: optionalText,
    additionalFolders: texts,
    setAt: time,
  }),
]);

/** The fields that are synced to the user's other devices. */
const syncedFields = {
  color: optionalText,
  mascotExpression: textOrNone,
  mascotBody: optionalText,
  mascotStyle: textOrNone,
  mascotProp: textOrNone,
  pinned: optionalFlag,
  hidden: optionalFlag,
  /** The name of the bot's team. */
  section: optionalText,
  title: optionalText,
  description: optionalText,
  /** The bot's thread folders, in display order. */
  folders: z.array(folder).readonly().optional().catch(undefined),
  threadFolders: threadMapSchema(z.string()),
  notifications: optionalFlag,
  speakReplies: optionalFlag,
  keepGoing: optionalFlag,
  voice: optionalText,
  approvalMode,
  autoApprove: optionalFlag,
  /** An unknown rule must not cancel the others, such as "block". */
  approvalRules: z
    .record(z.string(), z.enum(["ask", "allow", "block"]).catch("ask"))
    .optional()
    .catch(undefined),
  /** Whether the bot may act on the user's computer without asking each time; false if the user wants to be asked. */
  computerAutoRun: optionalFlag,
  /** The names of tools that run without asking for approval. */
  alwaysAllow: texts,
  skillsAllExcept: z
    .object({ except: z.array(z.string()), known: z.array(z.string()) })
    .optional()
    .catch(undefined),
  threadApprovals: threadMapSchema(z.object({ approvalMode, autoApprove: optionalFlag, alwaysAllow: texts })),
  threadModels: threadMapSchema(z.object({ model: z.string(), effort: optionalText, variant: optionalText })),
  /** The id of each thread's pinned message. */
  threadPins: threadMapSchema(z.string()),
  /** For each thread, a map from a reply's id to the id of the message it replies to. */
  threadReplies: threadMapSchema(z.record(z.string(), z.string())),
  threadExecution: threadMapSchema(executionTarget),
};

const preferences = z.object({
  ...syncedFields,
  avatarUrl: textOrNone,
  avatarCrop: optionalText,
  /** When each archived thread was archived, by thread id. */
  threadArchived: threadMapSchema(z.number()),
  /** The threads with an unread reply, by thread id. */
  threadUnread: threadMapSchema(z.literal(true)),
});

/** The user's preferences for one bot and its threads. Every field is optional. */
export type BotPrefs = Readonly<z.infer<typeof preferences>>;

export const SYNCED_BOT_FIELDS: readonly string[] = Object.keys(syncedFields);

/** Parses stored preferences. An invalid field is treated as missing. */
export function readPreferenceFields(stored: object): BotPrefs {
  return preferences.parse(stored);
}

/** Schema for a map keyed by thread id. An invalid value is dropped without affecting the others. */
function threadMapSchema<Value>(value: z.ZodType<Value>) {
  return z.record(z.string(), value.optional().catch(undefined)).optional().catch(undefined);
}
