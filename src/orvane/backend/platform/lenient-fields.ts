import { z } from "zod";

/** Schemas for optional fields of responses, requests and stored records. A value of another type counts as missing. */
export const optionalText = z.string().optional().catch(undefined);
/** Like `optionalText`, but treats an empty string as missing too. */
export const nonEmptyText = z.string().min(1).optional().catch(undefined);
export const optionalFlag = z.boolean().optional().catch(undefined);

/** Parses a list that the platform sends either as the whole response or under `key` of an object. */
export function bareOrWrappedList<Item>(key: string, item: z.ZodType<Item>): z.ZodType<Item[]> {
  const wrapped = z.record(z.string(), z.unknown());
  return z.preprocess(
    (response) => (Array.isArray(response) ? response : (wrapped.safeParse(response).data?.[key] ?? [])),
    z.array(item),
  );
}
