import type { HttpBindings } from "@hono/node-server";
import type { Awake, ThreadComputer } from "../thread-computer";

/** What a request gets that may use a computer and finds it running. */
export interface Entered {
  readonly computer: ThreadComputer;
  readonly awake: Awake;
}

/** What routes behind the door know of a request. */
export interface OnComputer {
  Variables: Entered;
  Bindings: HttpBindings;
}

export interface Refusal {
  readonly status: 401 | 404 | 503;
  readonly error: string;
}

/** Lets a computer's owner in, while it runs. `userId` is whom the request's sign-in stands for, if it has one. */
export function enterAsOwner(computer: ThreadComputer | undefined, userId: string | undefined): Entered | Refusal {
  if (!userId) return { status: 401, error: "Sign in to Orvane to continue" };
  return enter(computer?.ownerId === userId ? computer : undefined);
}

/** Lets anybody in who knows of the computer, while it runs. */
export function enter(computer: ThreadComputer | undefined): Entered | Refusal {
  if (!computer) return { status: 404, error: "There is no such computer" };
  const { awake, state } = computer;
  if (awake) return { computer, awake };
  return { status: 503, error: state === "waking" ? "This computer is still waking up" : "This computer is asleep" };
}
