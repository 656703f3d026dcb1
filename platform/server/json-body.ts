import { validator } from "hono/validator";
import type { z } from "zod";

/** Reads a request's JSON body for its handler, as `context.req.valid("json")`; one that does not fit is refused. */
export function jsonBody<Schema extends z.ZodType>(schema: Schema) {
  return validator("json", (value, context): z.output<Schema> | Response => {
    const read = schema.safeParse(value);
    if (read.success) return read.data;
    const [issue] = read.error.issues;
    const message = `${issue?.path.join(".") || "The request"}: ${issue?.message}`;
    return context.json({ message, code: "invalid_request" }, 400);
  });
}
