import { statusOf } from "@shared/errors/status";

/**
 * Handles the rejection of a request for something that only some accounts may read: undefined if the platform refuses
 * it with 403 or 404.
 */
export function noneIfRefused(error: unknown): undefined {
  const status = statusOf(error);
  if (status !== 403 && status !== 404) throw error;
}

/** Resolves with undefined if the request fails with 404. Every other failure is passed on. */
export function unlessNotFound<Result>(request: Promise<Result>): Promise<Result | undefined> {
  return request.catch((error: unknown) => {
    if (statusOf(error) !== 404) throw error;
    return undefined;
  });
}
