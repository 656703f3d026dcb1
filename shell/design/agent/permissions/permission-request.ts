import { z } from "zod";

const text = z.string().optional().catch(undefined);
const fields = z.record(z.string(), z.unknown()).catch({});

/** An array schema that drops invalid entries. */
function listOf<Schema extends z.ZodType>(schema: Schema) {
  return z
    .array(z.unknown())
    .catch([])
    .transform((entries) => entries.flatMap((entry) => schema.safeParse(entry).data ?? []) as z.infer<Schema>[]);
}

const action = z.object({ id: z.string(), label: text, behavior: text, intent: text, variant: text });

/** A permission request of an agent. Every field may be missing, because engines differ in what they send. */
export const permissionRequestSchema = z.object({
  name: z.string().catch(""),
  kind: text,
  title: text,
  description: text,
  detail: z
    .object({ type: text, command: text, cwd: text, filePath: text, url: text, text, input: fields })
    .partial()
    .catch({}),
  input: fields,
  metadata: fields,
  actions: listOf(action),
  suggestions: z.array(z.unknown()).catch([]),
});

export type ReadRequest = z.infer<typeof permissionRequestSchema>;
export type OfferedAction = z.infer<typeof action>;

const question = z.object({
  header: z.string(),
  question: z.string(),
  options: listOf(z.object({ label: z.string(), description: text })),
  multiSelect: z.unknown().optional(),
  allowOther: z.unknown().optional(),
  /** The older name of `allowOther`. */
  isOther: z.unknown().optional(),
});

export const questionsSchema = z
  .array(z.unknown())
  .transform((entries) => entries.slice(0, 8).flatMap((entry) => question.safeParse(entry).data ?? []));
