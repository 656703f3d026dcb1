import type { MiddlewareHandler } from "hono";
import { bearerOf } from "../sign-in/service";
import type { Sessions } from "../sign-in/sessions";
import type { AccessToken, AccessTokens } from "./access-tokens";
import type { User, Users } from "./users";

/** The variables of a request that passed `signedIn`. */
export interface SignedIn {
  Variables: {
    user: User;
    /** Set if the request was authenticated with a personal access token. */
    token: AccessToken | undefined;
  };
}

/** Resolves a bearer token (a session's access token or a personal access token) to its user. */
export type Authenticate = (bearer: string) => { user: User; token?: AccessToken } | undefined;

export function authenticator(users: Users, sessions: Sessions, tokens: AccessTokens): Authenticate {
  return (bearer) => {
    const token = tokens.find(bearer);
    const userId = token?.userId ?? sessions.userIdOf(bearer);
    const user = userId ? users.byId(userId) : undefined;
    if (!user) return undefined;
    return token ? { user, token } : { user };
  };
}

/** Middleware that rejects a request without a valid bearer token and puts the user into the context. */
export function signedIn(authenticate: Authenticate): MiddlewareHandler<SignedIn> {
  return async (context, next) => {
    const found = authenticate(bearerOf(context.req.header("authorization")));
    if (!found) return context.json({ message: "Sign in to Orvane to continue" }, 401);
    context.set("user", found.user);
    context.set("token", found.token);
    return next();
  };
}
