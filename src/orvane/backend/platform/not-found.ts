import { statusOf } from "@shared/errors/status";

/** Resolves with undefined if the request fails with 404. Every other failure is passed on. */
export function unlessNotFound<Result>(request: Promise<Result>): Promise<Result | undefined> {
  return request.catch((error: unknown) => {
    if (statusOf(error) !== 404) throw error;
    return undefined;
  });
}
