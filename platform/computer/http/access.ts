import type { HttpBindings } from "@hono/node-server";
import type { RunningState, ThreadComputer } from "../thread-computer";

/** The result of a successful access check: the computer and its running state. */
export interface ComputerAccess {
  readonly computer: ThreadComputer;
  readonly awake: RunningState;
}

/** The Hono environment of routes that run after the access check. */
export interface ComputerEnv {
  Variables: ComputerAccess;
  Bindings: HttpBindings;
}

export interface AccessDenial {
  readonly status: 401 | 404 | 503;
  readonly error: string;
}

/** Grants access only to the owner, and only while the computer runs. `userId` is undefined if not signed in. */
export function checkOwnerAccess(
  computer: ThreadComputer | undefined,
  userId: string | undefined,
): ComputerAccess | AccessDenial {
  if (!userId) return { status: 401, error: "Sign in to Orvane to continue" };
  return checkAccess(computer?.ownerId === userId ? computer : undefined);
}

/** Grants access to anyone who knows the computer's id, while it runs. */
export function checkAccess(computer: ThreadComputer | undefined): ComputerAccess | AccessDenial {
  if (!computer) return { status: 404, error: "There is no such computer" };
  const { awake, state } = computer;
  if (awake) return { computer, awake };
  return { status: 503, error: state === "waking" ? "This computer is still waking up" : "This computer is asleep" };
}
