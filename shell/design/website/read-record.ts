import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import type { PageSnapshot, RecordStyle } from "./page-snapshot";

// The defaults avoid the cost of catching errors: most members are absent, and catching is far slower.
const length = z.number().default(0).catch(0);
const text = z.string().default("").catch("");
const optionalText = z.string().optional().catch(undefined);
const optionalNumber = z.number().optional().catch(undefined);
/** Validated by hand, because a page has up to a million of these values, for which `z.record` would take seconds. */
const style = z
  .custom<RecordStyle>((raw) => isRecord(raw) && Object.values(raw).every((value) => typeof value === "string"))
  .default({})
  .catch({});

const box = { x: length, y: length, w: length, h: length };

const pageRecord = z.object({
  ...box,
  t: text,
  s: style,
  n: optionalText,
  href: optionalText,
  zi: optionalNumber,
  top: z.boolean().default(false).catch(false),
  bd: z.unknown().optional(),
  src: text,
  alt: text,
  svg: text,
  tx: text,
  th: length,
  sp: z
    .array(z.object({ text: z.string(), style: style.optional(), href: optionalText }))
    .optional()
    .catch(undefined),
  ph: z.boolean().default(false).catch(false),
  ch: length,
  ti: length,
  ls: length,
  /** Validated later, one by one, because deeply nested pages would exceed the schema's recursion limit. */
  k: z.array(z.unknown()).default([]).catch([]),
  z: z.boolean().default(false).catch(false),
});

/** A validated `PageRecord`, with empty values for missing members. */
export type ReadRecord = z.output<typeof pageRecord>;

const pageSnapshot = z.object({
  url: text,
  title: text,
  width: length,
  height: length,
  fullHeight: length,
  background: text,
  font: text,
  color: text,
  root: z.unknown().optional(),
} satisfies Partial<Record<keyof PageSnapshot, z.ZodType>>);

export type ReadSnapshot = z.output<typeof pageSnapshot>;

/** Validates a `PageSnapshot`. It comes from a website, so it is not trusted. */
export function readSnapshot(raw: unknown): ReadSnapshot | undefined {
  return pageSnapshot.safeParse(raw).data;
}

/** Validates a `PageRecord`, without its children. */
export function readRecord(raw: unknown): ReadRecord | undefined {
  return pageRecord.safeParse(raw).data;
}
