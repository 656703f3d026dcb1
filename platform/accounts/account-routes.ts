import { Hono } from "hono";
import { z } from "zod";
import { jsonBody } from "../server/json-body";
import type { AccessToken, AccessTokens } from "./access-tokens";
import { accountsOf, describeAccount } from "./memberships";
import type { SignedIn } from "./signed-in";
import type { Users } from "./users";

const newToken = z.object({
  name: z.string().trim().min(1).max(100),
  project_id: z.string().min(1).optional(),
  expires_at: z.iso.datetime().optional(),
  key_prefix: z.literal("orv_pat").optional(),
});

/** Routes that need no sign-in. */
export function accessRoutes(users: Users): Hono {
  const routes = new Hono();
  routes.post("/access/check-email", jsonBody(z.object({ email: z.string() })), (context) => {
    const { email } = context.req.valid("json");
    return context.json({ mode: users.byEmail(email) ? "signin" : "signup" });
  });
  return routes;
}

export function accountRoutes(tokens: AccessTokens): Hono<SignedIn> {
  const routes = new Hono<SignedIn>();
  routes.get("/accounts/me", (context) => {
    const { user, token } = context.var;
    return context.json({
      user_id: user.userId,
      email: user.email,
      accounts: accountsOf(user).map(describeAccount),
      token_context: token ? { auth_type: "pat", project_id: token.projectId } : { auth_type: "session" },
    });
  });
  routes.get("/accounts", (context) => context.json(accountsOf(context.var.user).map(describeAccount)));
  routes.get("/accounts/tokens", (context) =>
    context.json({ tokens: tokens.ofUser(context.var.user.userId).map(describeToken) }),
  );
  routes.post("/accounts/tokens", jsonBody(newToken), (context) => {
    const { name, project_id: projectId, expires_at: expiresAt, key_prefix: prefix } = context.req.valid("json");
    const latest = context.var.token?.expiresAt;
    if (latest && (!expiresAt || Date.parse(expiresAt) > Date.parse(latest))) {
      return context.json({ message: "A token cannot create one that outlives it", code: "token_scope" }, 403);
    }
    const { token, record } = tokens.create(context.var.user.userId, { name, projectId, expiresAt, prefix });
    return context.json({ ...describeToken(record), token }, 201);
  });
  routes.delete("/accounts/tokens/:tokenId", (context) => {
    const isRevoked = tokens.revoke(context.var.user.userId, context.req.param("tokenId"));
    return isRevoked ? context.json({}) : context.json({ message: "No such token" }, 404);
  });
  return routes;
}

function describeToken(token: AccessToken): object {
  return {
    token_id: token.tokenId,
    name: token.name,
    prefix: token.beginning,
    project_id: token.projectId,
    created_at: token.createdAt,
    expires_at: token.expiresAt,
  };
}
