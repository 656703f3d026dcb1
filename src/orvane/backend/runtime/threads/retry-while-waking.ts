import { reasonOf } from "@shared/problems/reason";
import { HttpError } from "../../router/responses";

const WAKES_WITHIN_MS = 150_000;
const PAUSE_MS = 3000;

const WAKING = /authentication rejected|not ready|ECONNREFUSED|ECONNRESET|fetch failed/i;

/** Tries again and again while the computer that is asked has not woken up yet. Any other failure passes on at once. */
export async function retryWhileComputerWakes<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const deadline = Date.now() + WAKES_WITHIN_MS;
  for (;;) {
    try {
      return await ask();
    } catch (problem) {
      if (!isComputerWakingError(problem)) throw problem;
      if (Date.now() + PAUSE_MS > deadline) {
        const tooLate = new HttpError("The computer is still waking up. Try again in a moment.", 503);
        throw Object.assign(tooLate, { cause: problem });
      }
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
  }
}

export function isComputerWakingError(problem: unknown): boolean {
  const status = typeof problem === "object" && problem !== null && "status" in problem ? problem.status : undefined;
  if (typeof status === "number" && [502, 503, 504].includes(status)) return true;
  return WAKING.test(reasonOf(problem));
}
