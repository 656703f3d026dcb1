import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import type { PageSnapshot, RecordStyle } from "./page-snapshot";

// The defaults are for speed: catching costs far more, and most members are absent.
const length = z.number().default(0).catch(0);
const text = z.string().default("").catch("");
const optionalText = z.string().optional().catch(undefined);
const optionalNumber = z.number().optional().catch(undefined);
/** A page has up to a million of these values, for which `z.record` takes seconds. */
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
  ls: length,
  /** Read one by one, because a page may nest them more deeply than a schema can recurse. */
  k: z.array(z.unknown()).default([]).catch([]),
  z: z.boolean().default(false).catch(false),
});

/** A `PageRecord` as the conversion reads it: what is missing has an empty value. */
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

/** Reads a `PageSnapshot`, which comes from inside a website. */
export function readSnapshot(raw: unknown): ReadSnapshot | undefined {
  return pageSnapshot.safeParse(raw).data;
}

/** Reads a `PageRecord`. */
export function readRecord(raw: unknown): ReadRecord | undefined {
  return pageRecord.safeParse(raw).data;
}
