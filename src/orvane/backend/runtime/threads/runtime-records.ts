import type { RuntimeMessageInfo, RuntimePart } from "@shared/runtime/messages";
import { z } from "zod";
import { optionalFlag, optionalText } from "../../platform/lenient-fields";

const count = z.number().catch(0);

const infoSchema = z.object({
  id: z.string().min(1),
  sessionID: z.string().catch(""),
  role: z.enum(["user", "assistant"]).catch("assistant"),
  time: z.object({ created: count, completed: z.number().optional().catch(undefined) }).catch({ created: 0 }),
  error: z
    .object({
      name: z.string().catch(""),
      data: z.object({ message: optionalText }).optional().catch(undefined),
    })
    .optional()
    .catch(undefined),
  finish: optionalText,
  promptID: optionalText,
  summary: optionalFlag,
  tokens: z
    .object({
      input: count,
      output: count,
      reasoning: count,
      cache: z.object({ read: count, write: count }).catch({ read: 0, write: 0 }),
    })
    .optional()
    .catch(undefined),
  cost: z.number().optional().catch(undefined),
  providerID: optionalText,
  modelID: optionalText,
});

const place = { id: z.string().min(1), messageID: z.string().catch(""), sessionID: z.string().catch("") };
const time = z
  .object({ start: z.number(), end: z.number().optional().catch(undefined) })
  .optional()
  .catch(undefined);
const fields = z.record(z.string(), z.unknown()).optional().catch(undefined);

const partSchema = z.discriminatedUnion("type", [
  z.object({
    ...place,
    type: z.literal("text"),
    text: z.string().catch(""),
    synthetic: optionalFlag,
    ignored: optionalFlag,
    time,
  }),
  z.object({ ...place, type: z.literal("reasoning"), text: z.string().catch(""), time }),
  z.object({
    ...place,
    type: z.literal("file"),
    mime: z.string().catch(""),
    url: z.string().catch(""),
    filename: optionalText,
  }),
  z.object({
    ...place,
    type: z.literal("tool"),
    tool: z.string().min(1),
    callID: optionalText,
    state: z
      .object({
        status: z.enum(["pending", "running", "completed", "error"]).catch("pending"),
        input: fields,
        output: optionalText,
        error: optionalText,
        title: optionalText,
        metadata: fields,
        time,
      })
      .catch({ status: "pending" }),
  }),
]);

/** Parses a message's info; undefined if it has no id. */
export function readMessageInfo(value: unknown): RuntimeMessageInfo | undefined {
  return infoSchema.safeParse(value).data;
}

/** Parses a part; undefined for part types that are never displayed. */
export function readPart(value: unknown): RuntimePart | undefined {
  return partSchema.safeParse(value).data;
}
