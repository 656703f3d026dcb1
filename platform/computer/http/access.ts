import type { ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import type { HttpBindings } from "@hono/node-server";
import type { Caller } from "../../accounts/signed-in";
import type { RunningState, ThreadComputer } from "../thread-computer";

/** How often to check whether the caller of an open connection is still signed in. */
const SIGN_IN_CHECK_MS = 10_000;

/** The result of a successful access check: the computer and its running state. */
export interface ComputerAccess {
  readonly computer: ThreadComputer;
  readonly awake: RunningState;
}

/** The Hono environment of routes that run after the access check. */
export interface ComputerEnv {
  Variables: ComputerAccess & { caller: Caller | undefined };
  Bindings: HttpBindings;
}

export interface AccessDenial {
  readonly status: 401 | 404 | 503;
  readonly error: string;
}

/**
 * Grants access only to the owner, and only while the computer runs. Rejects tokens that are limited to another
 * project. `caller` is undefined if not signed in.
 */
export function checkOwnerAccess(
  computer: ThreadComputer | undefined,
  caller: Caller | undefined,
): ComputerAccess | AccessDenial {
  if (!caller) return { status: 401, error: "Sign in to Orvane to continue" };
  const scope = caller.token?.projectId;
  const isAllowed = computer?.ownerId === caller.user.userId && (!scope || scope === computer.projectId);
  return checkAccess(isAllowed ? computer : undefined);
}

/** Destroys a long-lived connection when its caller's session has ended or their access token was revoked. */
export function destroyOnSignOut(connection: Duplex | ServerResponse, caller: Caller | undefined): void {
  const check = setInterval(() => caller?.isSignedIn() || connection.destroy(), SIGN_IN_CHECK_MS).unref();
  connection.once("close", () => clearInterval(check));
}

/** Grants access to anyone who knows the computer's id, while it runs. */
export function checkAccess(computer: ThreadComputer | undefined): ComputerAccess | AccessDenial {
  if (!computer) return { status: 404, error: "There is no such computer" };
  const { awake, state } = computer;
  if (awake) return { computer, awake };
  return { status: 503, error: state === "waking" ? "This computer is still waking up" : "This computer is asleep" };
}
