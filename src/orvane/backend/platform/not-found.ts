import { statusOf } from "@shared/errors/status";

/**
 * A rejection handler for optional data that only some accounts may read. Returns undefined for a 403 or 404, and
 * rethrows any other error.
 */
export function undefinedIfForbidden(error: unknown): undefined {
  const status = statusOf(error);
  if (status !== 403 && status !== 404) throw error;
}

/** Resolves to undefined if the request fails with 404. Other errors are rethrown. */
export function undefinedIfNotFound<Result>(request: Promise<Result>): Promise<Result | undefined> {
  return request.catch((error: unknown) => {
    if (statusOf(error) !== 404) throw error;
    return undefined;
  });
}
