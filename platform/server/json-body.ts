import { validator } from "hono/validator";
import type { z } from "zod";

/** Deeper values would overflow the stack when they are stored. */
const DEPTH_MAX = 100;

/**
 * Middleware that validates the JSON body and exposes it as `context.req.valid("json")`; an invalid body yields 400.
 */
export function jsonBody<Schema extends z.ZodType>(schema: Schema) {
  return validator("json", (value, context): z.output<Schema> | Response => {
    if (isDeeperThan(value, DEPTH_MAX)) {
      return context.json({ message: "The request is nested too deeply", code: "invalid_request" }, 400);
    }
    const read = schema.safeParse(value);
    if (read.success) return read.data;
    const [issue] = read.error.issues;
    const message = `${issue?.path.join(".") || "The request"}: ${issue?.message}`;
    return context.json({ message, code: "invalid_request" }, 400);
  });
}

function isDeeperThan(value: unknown, depth: number): boolean {
  if (typeof value !== "object" || value === null) return false;
  return depth === 0 || Object.values(value).some((child) => isDeeperThan(child, depth - 1));
}
