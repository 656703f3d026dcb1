import { statusOf } from "@shared/errors/status";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { sha256Hex } from "@/lib/text/utf8";

/**
 * A request that creates something, and its repetitions. The page sends the same attempt id until it has seen a success:
 * a double click, a retry after a timeout and "Try again" are one attempt. The user may have changed the form in
 * between: then the earlier response does not answer the request, but the handler can still find what that one created.
 */
export interface Attempt {
  /** The id that the page gave, or a new one. Pass it on where the platform stores such an id. */
  readonly id: string;
  /** Runs a step unless an earlier request of this attempt has completed it; then returns that one's result. */
  once<Result>(step: string, run: () => Promise<Result>): Promise<Result>;
  /**
   * Like `once`, for what the platform creates without an id from here. If an earlier try failed without an answer, or
   * succeeded with other content, `find` first looks for what it has created. `find` must return only what fits the
   * content of this request, or change it so that it fits.
   */
  create<Result>(step: string, create: () => Promise<Result>, find: () => Promise<Result | undefined>): Promise<Result>;
}

interface KnownAttempt {
  readonly id: string;
  /** The responses by the request's content. Only running and successful requests are kept. */
  readonly responses: Map<string, Promise<Response>>;
  readonly steps: Map<string, Promise<unknown>>;
  /** The steps that have created something, or may have. */
  readonly begun: Set<string>;
}

/** The newest attempts, oldest first. */
const attempts = new Map<string, KnownAttempt>();
const KEPT_ATTEMPTS = 200;

/** The attempt with this id, for a request that carries one in its body. Its content must always be the same. */
export function attemptWithId(id: string): Attempt {
  return attemptFor(knownAttempt(id), "");
}

/** Runs a handler, or returns the response of an equal request of the same attempt that runs or has succeeded. */
export async function handleOnce(request: Request, handle: (attempt: Attempt) => Promise<Response>): Promise<Response> {
  const id = request.headers.get(ATTEMPT_HEADER);
  if (!id) return handle(attemptFor(newAttempt(crypto.randomUUID()), ""));
  const known = knownAttempt(id);
  const content = await sha256Hex(`${request.method} ${request.url} ${await request.clone().text()}`);
  const handled = known.responses.get(content) ?? handle(attemptFor(known, content));
  known.responses.set(content, handled);
  const forget = () => known.responses.get(content) === handled && known.responses.delete(content);
  try {
    const response = await handled;
    if (!response.ok) forget();
    return response.clone(); // the original is never read, so that it can be cloned again
  } catch (error) {
    forget();
    throw error;
  }
}

/** Creates something as one attempt. If the response was lost, asks once more, which finds what was created. */
export async function createWithRetry<Result>(create: (attempt: Attempt) => Promise<Result>): Promise<Result> {
  const attempt = attemptFor(newAttempt(crypto.randomUUID()), "");
  return create(attempt).catch((error: unknown) => {
    if (!isUnanswered(error)) throw error;
    return create(attempt);
  });
}

function knownAttempt(id: string): KnownAttempt {
  const attempt = attempts.get(id) ?? newAttempt(id);
  attempts.delete(id);
  attempts.set(id, attempt);
  for (const oldest of [...attempts.keys()].slice(0, -KEPT_ATTEMPTS)) attempts.delete(oldest);
  return attempt;
}

function newAttempt(id: string): KnownAttempt {
  return { id, responses: new Map(), steps: new Map(), begun: new Set() };
}

function attemptFor({ id, steps, begun }: KnownAttempt, content: string): Attempt {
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
    once,
    create: (step, create, find) =>
      once(`${step} ${content}`, async () => {
        const created = begun.has(step) ? await find() : undefined;
        if (created !== undefined) return created;
        try {
          const result = await create();
          begun.add(step);
          return result;
        } catch (error) {
          if (isUnanswered(error)) begun.add(step);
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
