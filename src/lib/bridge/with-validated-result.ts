import type { z } from "zod";

/** Makes a bridge method reject if the desktop app's response does not match the schema. */
export function withValidatedResult<Result, Parameters extends readonly unknown[]>(
  schema: z.ZodType<Result>,
  call: (...parameters: Parameters) => Promise<unknown>,
): (...parameters: Parameters) => Promise<Result> {
  return async (...parameters) => {
    const parsed = schema.safeParse(await call(...parameters));
    if (!parsed.success) throw new Error("The desktop app sent an answer that this page cannot read.");
    return parsed.data;
  };
}
