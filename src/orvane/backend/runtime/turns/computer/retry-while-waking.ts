import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { HttpError } from "../../../router/responses";

const WAKES_WITHIN_MS = 150_000;
const PAUSE_MS = 3000;

const WAKING = /authentication rejected|not ready|ECONNREFUSED|ECONNRESET|fetch failed/i;

/**
 * Retries a request while the computer is waking up, until a deadline. Other errors are rethrown immediately.
 * `isTransient` can add errors after which to retry.
 */
export async function retryWhileComputerWakes<Result>(
  request: () => Promise<Result>,
  isTransient: (error: unknown) => boolean = () => false,
): Promise<Result> {
  const deadline = Date.now() + WAKES_WITHIN_MS;
  for (;;) {
    try {
      return await request();
    } catch (error) {
      const isWaking = isComputerWakingError(error);
      const isTooLate = Date.now() + PAUSE_MS > deadline;
      if (!isWaking && (isTooLate || !isTransient(error))) throw error;
      if (isTooLate) {
        const tooLate = new HttpError("The computer is still waking up. Try again in a moment.", 503);
        throw Object.assign(tooLate, { cause: error });
      }
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
  }
}

export function isComputerWakingError(error: unknown): boolean {
  if ([502, 503, 504].includes(statusOf(error) ?? 0)) return true;
  return WAKING.test(reasonOf(error));
}
