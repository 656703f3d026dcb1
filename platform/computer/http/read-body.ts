import { ignored } from "@shared/errors/ignored";
import type { Context } from "hono";
import type { z } from "zod";
import { readJson } from "../../server/json-body";
import { ComputerError } from "../computer-error";

/** Parses a request's JSON body; throws a 400 error if it does not match the schema. */
export async function readBody<Body>(context: Context, schema: z.ZodType<Body>): Promise<Body> {
  const body = schema.safeParse(await readJson(context.req).catch(ignored("refused below")));
  if (body.success) return body.data;
  throw new ComputerError(400, `The request is incomplete: ${body.error.issues[0]?.path.join(".")}`);
}
