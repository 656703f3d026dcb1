import type { MiddlewareHandler } from "hono";
import { bearerOf } from "../sign-in/service";
import type { Sessions } from "../sign-in/sessions";
import type { AccessToken, AccessTokens } from "./access-tokens";
import type { User, Users } from "./users";

/** The variables of a request that passed the `requireSignIn` middleware. */
export interface SignedIn {
  Variables: {
    user: User;
    /** Set if the request was authenticated with a personal access token. */
    token: AccessToken | undefined;
  };
}

/**
 * The authenticated user of a request. `token` is set for a personal access token, which may be limited to one project.
 */
export interface Caller {
  readonly user: User;
  readonly token?: AccessToken;
  /**
   * Whether the session or personal access token of this caller is still valid. Expired access tokens of a session are
   * ignored, because a client cannot renew the token of a connection that is already open.
   */
  isSignedIn(): boolean;
}

/** Resolves a bearer token (a session's access token or a personal access token) to its user. */
export type Authenticate = (bearer: string) => Caller | undefined;

/**
 * Routes outside its project that a project-scoped token may read. Each of them returns only the token's own project
 * and account.
 */
const OPEN_TO_PROJECT_TOKENS = ["/v1/accounts", "/v1/accounts/me", "/v1/projects"];

export function createAuthenticator(users: Users, sessions: Sessions, tokens: AccessTokens): Authenticate {
  return (bearer) => {
    const token = tokens.find(bearer);
    const userId = token?.userId ?? sessions.userIdOf(bearer);
    const user = userId ? users.byId(userId) : undefined;
    if (!user) return undefined;
    if (!token) return { user, isSignedIn: () => sessions.isOpen(bearer) };
    return { user, token, isSignedIn: () => tokens.find(bearer) !== undefined };
  };
}

/**
 * Middleware that rejects a request without a valid bearer token and puts the user into the context. A token for one
 * project passes only to that project's routes.
 */
export function requireSignIn(authenticate: Authenticate): MiddlewareHandler<SignedIn> {
  return async (context, next) => {
    const found = authenticate(bearerOf(context.req.header("authorization")));
    if (!found) return context.json({ message: "Sign in to Orvane to continue" }, 401);
    const projectId = found.token?.projectId;
    if (projectId && !isInScope(context.req, projectId)) {
      return context.json({ message: "This token is limited to one project", code: "token_scope" }, 403);
    }
    context.set("user", found.user);
    context.set("token", found.token);
    return next();
  };
}

function isInScope({ method, path }: { method: string; path: string }, projectId: string): boolean {
  if (method === "GET" && OPEN_TO_PROJECT_TOKENS.includes(path)) return true;
  return `${path}/`.startsWith(`/v1/projects/${projectId}/`);
}
