import { HttpError } from "../../../router/responses";

const TRIED_FOR_MS = 150_000;
const TRIES_AGAIN_AFTER_MS = 3000;

const WAKING = /authentication rejected|not ready|ECONNREFUSED|ECONNRESET|fetch failed/i;

/** Does something on a thread's computer, again and again as long as that is still waking up. */
export async function retryWhileComputerWakes<Result>(work: () => Promise<Result>): Promise<Result> {
  const deadline = Date.now() + TRIED_FOR_MS;
  for (;;) {
    try {
      return await work();
    } catch (problem) {
      if (!isComputerWakingError(problem)) throw problem;
      if (Date.now() > deadline) throw new HttpError("The computer is still waking up. Try again in a moment.", 503);
    }
    await new Promise((resolve) => setTimeout(resolve, TRIES_AGAIN_AFTER_MS));
  }
}

export function isComputerWakingError(problem: unknown): boolean {
  if (!(problem instanceof Error)) return false;
  const status = "status" in problem ? problem.status : undefined;
  return status === 502 || status === 503 || status === 504 || WAKING.test(problem.message);
}
