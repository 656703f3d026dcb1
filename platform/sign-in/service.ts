import { randomBytes } from "node:crypto";
import { Hono } from "hono";
import { z } from "zod";
import type { People } from "../accounts/people";
import type { Outbox } from "../outbox/outbox";
import type { Platform } from "../platform";
import { jsonBody } from "../server/json-body";
import { OneTimeCodes } from "./codes";
import { openSessions, type Sessions } from "./sessions";
import { readClaims, signClaims } from "./signed-text";

const keySchema = z.object({ key: z.string(), publicKey: z.string() });

const codeRequest = z.object({ email: z.email(), createsUser: z.boolean() });
const codeAnswer = z.object({ email: z.string(), code: z.string() });
const passwordRequest = z.object({ email: z.string(), password: z.string() });
const refreshRequest = z.object({ refresh_token: z.string() });

export interface SignInService {
  readonly routes: Hono;
  readonly sessions: Sessions;
  readonly codes: OneTimeCodes;
  /** The key that clients must send in the `apikey` header; it is not a secret. */
  readonly publicKey: string;
}

/**
 * The sign-in service: e-mailed codes, passwords and sessions. Tokens are signed with a key generated at first start.
 */
export function openSignIn(records: Platform["records"], people: People, outbox: Outbox): SignInService {
  const { key, publicKey } = signingKey(records);
  const sessions = openSessions(records, key, people.byId);
  const codes = new OneTimeCodes(outbox);

  const routes = new Hono();
  routes.use(async (context, next) => {
    const isKnown = readClaims(context.req.header("apikey") ?? "", key)?.role === "public";
    return isKnown ? next() : refuse("Unknown client", 401);
  });

  routes.post("/code", async (context) => {
    const request = codeRequest.safeParse(await context.req.json());
    if (!request.success) return refuse("That is not an email address", 400);
    const email = request.data.email.toLowerCase();
    if (!people.byEmail(email)) {
      if (!request.data.createsUser) return refuse("Signups not allowed for otp", 422);
      await people.add(email, null);
    }
    codes.mail(email);
    return context.json({});
  });

  routes.post("/verify", jsonBody(codeAnswer), (context) => {
    const { email, code } = context.req.valid("json");
    const person = people.byEmail(email);
    return person && codes.redeem(email, code)
      ? context.json(sessions.begin(person))
      : refuse("That code is wrong, used or expired. Ask for a new one.", 403);
  });

  routes.post("/password", jsonBody(passwordRequest), async (context) => {
    const { email, password } = context.req.valid("json");
    const person = people.byEmail(email);
    if (person && !person.password) return refuse("Password not set for this account", 400);
    const isRight = person && (await people.passwordIsRight(person, password));
    return isRight ? context.json(sessions.begin(person)) : refuse("Invalid login credentials", 400);
  });

  routes.post("/refresh", jsonBody(refreshRequest), (context) => {
    const session = sessions.refresh(context.req.valid("json").refresh_token);
    return session ? context.json(session) : refuse("That session has ended", 401);
  });

  routes.post("/sign-out", (context) => {
    sessions.end(bearerOf(context.req.header("authorization")));
    return context.json({});
  });

  return { routes, sessions, codes, publicKey };
}

export function bearerOf(header: string | undefined): string {
  return /^Bearer (\S+)$/i.exec(header ?? "")?.[1] ?? "";
}

function signingKey(records: Platform["records"]): z.infer<typeof keySchema> {
  const keys = records("signing-key", keySchema);
  const kept = keys.get("key");
  if (kept) return kept;
  const key = randomBytes(32).toString("hex");
  const made = { key, publicKey: signClaims({ role: "public" }, key) };
  keys.put("key", made);
  return made;
}

function refuse(message: string, status: number): Response {
  return Response.json({ message }, { status });
}
