import { randomBytes } from "node:crypto";
import { ignored } from "@shared/errors/ignored";
import { Hono } from "hono";
import { z } from "zod";
import { newEmail, type Users } from "../accounts/users";
import type { Outbox } from "../outbox/outbox";
import type { OpenCollection } from "../records/collection";
import { jsonBody, readJson } from "../server/json-body";
import { OneTimeCodes } from "./codes";
import { type Credentials, openCredentials } from "./credentials";
import { readClaims, signClaims } from "./jwt";
import { openSessions, type Sessions } from "./sessions";

const keySchema = z.object({ key: z.string(), publicKey: z.string() });

const codeRequest = z.object({ email: newEmail, createsUser: z.boolean() });
const verifyRequest = z.object({ email: z.string(), code: z.string() });
const passwordRequest = z.object({ email: z.string(), password: z.string() });
const refreshRequest = z.object({ refresh_token: z.string() });

export interface SignInService {
  readonly routes: Hono;
  readonly sessions: Sessions;
  readonly codes: OneTimeCodes;
  readonly credentials: Credentials;
  /** The key that clients must send in the `apikey` header; it is not a secret. */
  readonly publicKey: string;
}

/**
 * The sign-in service: emailed codes, passwords and sessions. Tokens are signed with a key generated at first start.
 */
export function openSignIn(records: OpenCollection, users: Users, outbox: Outbox): SignInService {
  const { key, publicKey } = signingKey(records);
  const sessions = openSessions(records, key, users.byId);
  const codes = new OneTimeCodes(outbox);
  const credentials = openCredentials(users, codes);

  const routes = new Hono();
  routes.use(async (context, next) => {
    const isKnown = readClaims(context.req.header("apikey") ?? "", key)?.role === "public";
    return isKnown ? next() : errorResponse("Unknown client", 401);
  });

  routes.post("/code", async (context) => {
    const request = codeRequest.safeParse(await readJson(context.req).catch(ignored("refused below")));
    if (!request.success) return errorResponse("That is not an email address", 400);
    const { email, createsUser } = request.data;
    if (!createsUser && !users.byEmail(email)) return errorResponse("Signups not allowed for otp", 422);
    codes.mailCode(email);
    return context.json({});
  });

  routes.post("/verify", jsonBody(verifyRequest), async (context) => {
    const { email, code } = context.req.valid("json");
    const user = await credentials.userByCode(email, code);
    return user
      ? context.json(sessions.begin(user))
      : errorResponse("That code is wrong, used or expired. Ask for a new one.", 403);
  });

  routes.post("/password", jsonBody(passwordRequest), async (context) => {
    const { email, password } = context.req.valid("json");
    const known = users.byEmail(email);
    if (known && !known.password) return errorResponse("Password not set for this account", 400);
    const user = await credentials.userByPassword(email, password);
    return user ? context.json(sessions.begin(user)) : errorResponse("Invalid login credentials", 400);
  });

  routes.post("/refresh", jsonBody(refreshRequest), (context) => {
    const session = sessions.refresh(context.req.valid("json").refresh_token);
    return session ? context.json(session) : errorResponse("That session has ended", 401);
  });

  routes.post("/sign-out", (context) => {
    sessions.end(bearerOf(context.req.header("authorization")));
    return context.json({});
  });

  return { routes, sessions, codes, credentials, publicKey };
}

export function bearerOf(header: string | undefined): string {
  return /^Bearer (\S+)$/i.exec(header ?? "")?.[1] ?? "";
}

function signingKey(records: OpenCollection): z.infer<typeof keySchema> {
  const keys = records("signing-key", keySchema);
  const stored = keys.get("key");
  if (stored) return stored;
  const key = randomBytes(32).toString("hex");
  const made = { key, publicKey: signClaims({ role: "public" }, key) };
  keys.put("key", made);
  return made;
}

function errorResponse(message: string, status: number): Response {
  return Response.json({ message }, { status });
}
