import { isNestedTooDeeply } from "@shared/values/try-parse-json";
import type { HonoRequest } from "hono";
import { validator } from "hono/validator";
import type { z } from "zod";

const TOO_DEEP = "The request is nested too deeply";

/**
 * Middleware that validates the JSON body and exposes it as `context.req.valid("json")`; an invalid body yields 400.
 */
export function jsonBody<Schema extends z.ZodType>(schema: Schema) {
  const validate = validator("json", (value, context): z.output<Schema> | Response => {
    const read = schema.safeParse(value);
    if (read.success) return read.data;
    const [issue] = read.error.issues;
    const message = `${issue?.path.join(".") || "The request"}: ${issue?.message}`;
    return context.json({ message, code: "invalid_request" }, 400);
  });
  const validateDepthFirst: typeof validate = async (context, next) => {
    if (!isNestedTooDeeply(await context.req.text())) return validate(context, next);
    return context.json({ message: TOO_DEEP, code: "invalid_request" }, 400);
  };
  return validateDepthFirst;
}

/** Parses a JSON body for a route that validates it itself. Throws a `SyntaxError` if that is not possible. */
export async function readJson(request: HonoRequest): Promise<unknown> {
  const text = await request.text();
  if (isNestedTooDeeply(text)) throw new SyntaxError(TOO_DEEP);
  return JSON.parse(text);
}
