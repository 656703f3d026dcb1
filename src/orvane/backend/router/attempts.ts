import { statusOf } from "@shared/errors/status";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";

/**
 * A request that creates something, and its repetitions. The page sends the same attempt id until it has seen a success:
 * a double click, a retry after a timeout and "Try again" are one attempt.
 */
export interface Attempt {
  /** The id that the page gave, or a new one. Pass it on where the platform stores such an id. */
  readonly id: string;
  /**
   * Runs a step unless an earlier request of this attempt has completed it; then returns that one's result. If the
   * response to an earlier run was lost, `findCreated` looks first for what that run has created nevertheless.
   */
  once<Result>(
    step: string,
    run: () => Promise<Result>,
    findCreated?: () => Promise<Result | undefined>,
  ): Promise<Result>;
}

interface KnownAttempt extends Attempt {
  /** By method and path. Only running and successful requests are kept. */
  readonly responses: Map<string, Promise<Response>>;
}

/** The newest attempts, oldest first. */
const attempts = new Map<string, KnownAttempt>();
const KEPT_ATTEMPTS = 200;

/** The attempt with this id, for a request that carries one in its body. */
export function attemptWithId(id: string): KnownAttempt {
  const attempt = attempts.get(id) ?? createAttempt(id);
  attempts.delete(id);
  attempts.set(id, attempt);
  for (const oldest of [...attempts.keys()].slice(0, -KEPT_ATTEMPTS)) attempts.delete(oldest);
  return attempt;
}

/** Runs a handler, or returns the response of an earlier request of the same attempt that runs or has succeeded. */
export async function handleOnce(request: Request, handle: (attempt: Attempt) => Promise<Response>): Promise<Response> {
  const id = request.headers.get(ATTEMPT_HEADER);
  if (!id) return handle(createAttempt(crypto.randomUUID()));
  const attempt = attemptWithId(id);
  const name = `${request.method} ${new URL(request.url).pathname}`;
  const handled = attempt.responses.get(name) ?? handle(attempt);
  attempt.responses.set(name, handled);
  const forget = () => attempt.responses.get(name) === handled && attempt.responses.delete(name);
  try {
    const response = await handled;
    if (!response.ok) forget();
    return response.clone(); // the original is never read, so that it can be cloned again
  } catch (error) {
    forget();
    throw error;
  }
}

function createAttempt(id: string): KnownAttempt {
  const steps = new Map<string, Promise<unknown>>();
  /** The steps that may have succeeded although they failed here. */
  const uncertain = new Set<string>();
  return {
    id,
    responses: new Map(),
    once<Result>(step: string, run: () => Promise<Result>, findCreated?: () => Promise<Result | undefined>) {
      const known = steps.get(step) as Promise<Result> | undefined; // a step's name stands for one type of result
      if (known) return known;
      const result = uncertain.has(step) && findCreated ? findCreated().then((found) => found ?? run()) : run();
      steps.set(step, result);
      result.catch((error: unknown) => {
        steps.delete(step);
        if (isResponseLost(error)) uncertain.add(step);
      });
      return result;
    },
  };
}

/** Whether a failed request may have succeeded: it got no response, or one from a gateway or a crashed service. */
export function isResponseLost(error: unknown): boolean {
  return (statusOf(error) ?? 500) >= 500;
}
