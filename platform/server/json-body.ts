import { validator } from "hono/validator";
import type { z } from "zod";

/**
 * Middleware that validates the JSON body and exposes it as `context.req.valid("json")`; an invalid body yields 400.
 */
export function jsonBody<Schema extends z.ZodType>(schema: Schema) {
  return validator("json", (value, context): z.output<Schema> | Response => {
    const read = schema.safeParse(value);
    if (read.success) return read.data;
    const [issue] = read.error.issues;
    const message = `${issue?.path.join(".") || "The request"}: ${issue?.message}`;
    return context.json({ message, code: "invalid_request" }, 400);
  });
}
