import type { MiddlewareHandler } from "hono";
import type { SignedIn } from "../platform";
import { bearerOf } from "../sign-in/service";
import type { Sessions } from "../sign-in/sessions";
import type { AccessToken, AccessTokens } from "./access-tokens";
import type { People, Person } from "./people";

/** Resolves a bearer token (a session's access token or a personal access token) to its user. */
export type Authenticate = (bearer: string) => { person: Person; token?: AccessToken } | undefined;

export function authenticator(people: People, sessions: Sessions, tokens: AccessTokens): Authenticate {
  return (bearer) => {
    const token = tokens.find(bearer);
    const userId = token?.userId ?? sessions.personOf(bearer);
    const person = userId ? people.byId(userId) : undefined;
    if (!person) return undefined;
    return token ? { person, token } : { person };
  };
}

/** Middleware that rejects a request without a valid bearer token and puts the user into the context. */
export function signedIn(authenticate: Authenticate): MiddlewareHandler<SignedIn> {
  return async (context, next) => {
    const found = authenticate(bearerOf(context.req.header("authorization")));
    if (!found) return context.json({ message: "Sign in to Orvane to continue" }, 401);
    context.set("person", found.person);
    context.set("token", found.token);
    return next();
  };
}
