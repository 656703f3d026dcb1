import { statusOf } from "@shared/errors/status";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { sha256Hex } from "@/lib/text/utf8";

/**
 * The user's attempt to create one thing. It can take several requests, for example after a timeout or "Try again". The
 * page sends the same attempt id with each request until one succeeds, so that only one record is created. If the user
 * has changed the form between two requests, the second one does not get the response to the first one. Its handler can
 * still find the record that the first request created.
 */
export interface Attempt {
  /** The id from the request, or a new one. Pass it to the platform where it can store such an id. */
  readonly id: string;
  /** Runs a step once per attempt. If an earlier request has completed the step, returns that result. */
  once<Result>(step: string, run: () => Promise<Result>): Promise<Result>;
  /**
   * Like `once`, for a record that the platform creates without an id from the client. If an earlier request of the
   * attempt has created the record, or may have, `find` is called first. It must return a record only if that matches
   * this request's content, after updating it if necessary.
   */
  create<Result>(step: string, create: () => Promise<Result>, find: () => Promise<Result | undefined>): Promise<Result>;
}

interface KnownAttempt {
  readonly id: string;
  /** Responses by a hash of the request's content. Failed requests are removed. */
  readonly responses: Map<string, Promise<Response>>;
  readonly steps: Map<string, Promise<unknown>>;
  /** The names of steps that have created something, or may have. */
  readonly begun: Set<string>;
}

/** The latest attempts by id, oldest first. */
const attempts = new Map<string, KnownAttempt>();
const KEPT_ATTEMPTS = 200;

/**
 * Returns the attempt for an id from a request body. Unlike `handleOnce`, it does not distinguish requests by their
 * content.
 */
export function attemptWithId(id: string): Attempt {
  return attemptFor(knownAttempt(id), "");
}

/**
 * Runs the request's handler. If an equal request of the same attempt is running or has succeeded, returns that
 * response instead.
 */
export async function handleOnce(request: Request, handle: (attempt: Attempt) => Promise<Response>): Promise<Response> {
  const id = request.headers.get(ATTEMPT_HEADER);
  if (!id) return handle(attemptFor(newAttempt(crypto.randomUUID()), ""));
  const known = knownAttempt(id);
  const content = await sha256Hex(`${request.method} ${request.url} ${await request.clone().text()}`);
  const handled = known.responses.get(content) ?? handle(attemptFor(known, content));
  known.responses.set(content, handled);
  const forgetResponse = () => known.responses.get(content) === handled && known.responses.delete(content);
  try {
    const response = await handled;
    if (!response.ok) forgetResponse();
    return response.clone(); // clone it, because a response body can be read only once
  } catch (error) {
    forgetResponse();
    throw error;
  }
}

/**
 * Creates something in one attempt. If the response is lost, retries once, which finds the record if it was created.
 */
export async function createWithRetry<Result>(create: (attempt: Attempt) => Promise<Result>): Promise<Result> {
  const attempt = attemptFor(newAttempt(crypto.randomUUID()), "");
  return create(attempt).catch((error: unknown) => {
    if (!mayHaveTakenEffect(error)) throw error;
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
    const known = steps.get(step) as Promise<Result> | undefined; // each step name has one type of result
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
          if (mayHaveTakenEffect(error)) begun.add(step);
          throw error;
        }
      }),
  };
}

/**
 * Whether a failed request may still have taken effect: the connection was lost, the request timed out or the server
 * failed.
 */
export function mayHaveTakenEffect(error: unknown): boolean {
  const status = statusOf(error);
  return status === undefined || status >= 500;
}
