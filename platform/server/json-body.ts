import { isTooComplex } from "@shared/values/try-parse-json";
import type { HonoRequest } from "hono";
import { validator } from "hono/validator";
import type { z } from "zod";

const TOO_COMPLEX = "The request is nested too deeply or holds too many values";
/**
 * The maximum number of JSON values in a body. It exceeds what the largest document, a user's rooms, can contain:
 * browsers store only five million characters for the app.
 */
const VALUES_MAX = 500_000;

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
  const validateComplexityFirst: typeof validate = async (context, next) => {
    if (!isTooComplex(await context.req.text(), VALUES_MAX)) return validate(context, next);
    return context.json({ message: TOO_COMPLEX, code: "invalid_request" }, 400);
  };
  return validateComplexityFirst;
}

/** Parses a JSON body for a route that validates it itself. Throws a `SyntaxError` if that is not possible. */
export async function readJson(request: HonoRequest): Promise<unknown> {
  const text = await request.text();
  if (isTooComplex(text, VALUES_MAX)) throw new SyntaxError(TOO_COMPLEX);
  return JSON.parse(text);
}
