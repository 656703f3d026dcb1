import { statusOf } from "@shared/errors/status";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";

/**
 * A request that creates something, and its repetitions. The page sends the same attempt id until it has seen a success:
 * a double click, a retry after a timeout and "Try again" are one attempt.
 */
export interface Attempt {
  /** The id that the page gave, or a new one. Pass it on where the platform stores such an id. */
  readonly id: string;
  /** Runs a step unless an earlier request of this attempt has completed it; then returns that one's result. */
  once<Result>(step: string, run: () => Promise<Result>): Promise<Result>;
  /**
   * Like `once`, for what the platform creates without an id from here. If an earlier try was not refused but failed
   * without an answer, `find` first looks for what it may have created.
   */
  create<Result>(step: string, create: () => Promise<Result>, find: () => Promise<Result | undefined>): Promise<Result>;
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
  const unanswered = new Set<string>();
  function once<Result>(step: string, run: () => Promise<Result>): Promise<Result> {
    const known = steps.get(step) as Promise<Result> | undefined; // a step's name stands for one type of result
    if (known) return known;
    const result = run();
    steps.set(step, result);
    result.catch(() => steps.delete(step));
    return result;
  }
  return {
    id,
    responses: new Map(),
    once,
    create: (step, create, find) =>
      once(step, async () => {
        const created = unanswered.has(step) ? await find() : undefined;
        if (created !== undefined) return created;
        try {
          return await create();
        } catch (error) {
          if (isUnanswered(error)) unanswered.add(step);
          throw error;
        }
      }),
  };
}

/** Whether a failed request may have had its effect: the connection broke, it timed out, or the server failed. */
export function isUnanswered(error: unknown): boolean {
  const status = statusOf(error);
  return status === undefined || status >= 500;
}
