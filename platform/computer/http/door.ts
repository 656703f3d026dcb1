import type { HttpBindings } from "@hono/node-server";
import type { Awake, ThreadComputer } from "../thread-computer";

/** The result of a successful access check: the computer and its running state. */
export interface Entered {
  readonly computer: ThreadComputer;
  readonly awake: Awake;
}

/** The Hono environment of routes that run after the access check. */
export interface OnComputer {
  Variables: Entered;
  Bindings: HttpBindings;
}

export interface Refusal {
  readonly status: 401 | 404 | 503;
  readonly error: string;
}

/** Grants access only to the owner, and only while the computer runs. `userId` is undefined if not signed in. */
export function enterAsOwner(computer: ThreadComputer | undefined, userId: string | undefined): Entered | Refusal {
  if (!userId) return { status: 401, error: "Sign in to Orvane to continue" };
  return enter(computer?.ownerId === userId ? computer : undefined);
}

/** Grants access to anyone who knows the computer's id, while it runs. */
export function enter(computer: ThreadComputer | undefined): Entered | Refusal {
  if (!computer) return { status: 404, error: "There is no such computer" };
  const { awake, state } = computer;
  if (awake) return { computer, awake };
  return { status: 503, error: state === "waking" ? "This computer is still waking up" : "This computer is asleep" };
}
