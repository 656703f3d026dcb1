import { ignored } from "@shared/errors/ignored";
import { DECISION_MODEL, type DecisionRequest, decisionResponse } from "@shared/this-pc/model-router";

const TIMEOUT_MS = 15_000;

/** The error of a failed request to the model router. Its message is shown to the agent and the user. */
export class RouterError extends Error {}

/** Sends questions to the decision model and adds up their cost. */
export class Decisions {
  count = 0;
  /** The total cost in US dollars. */
  cost = 0;
  readonly #key: string;
  readonly #apiUrl: string;

  constructor(key: string, apiUrl: string) {
    this.#key = key;
    this.#apiUrl = apiUrl.replace(/\/+$/, "");
  }

  /** Returns the score of each question, from 0 (no) to 1 (yes). */
  async scoreQuestions(
    request: Omit<DecisionRequest, "model">,
    signal: AbortSignal,
  ): Promise<Readonly<Record<string, number>>> {
    let response = await this.#post("/v1/systemone", request, signal);
    if (response.status === 404) response = await this.#post("/alpha/decisions", request, signal);
    if (response.status === 401 || response.status === 403)
      throw new RouterError("OpenRouter rejected the user's key.");
    if (response.status === 402) throw new RouterError("The user's OpenRouter account has no credits.");
    if (!response.ok) throw new RouterError(`OpenRouter answered ${response.status}.`);
    const { data } = decisionResponse.safeParse(await response.json().catch(ignored("refused below")));
    if (!data) throw new RouterError("OpenRouter answered, but not with a decision.");
    this.count++;
    this.cost += data.usage?.cost ?? 0;
    return Object.fromEntries(Object.entries(data.answers).map(([name, { noul }]) => [name, noul]));
  }

  async #post(path: string, request: object, signal: AbortSignal): Promise<Response> {
    // The `catch` block must use this signal: Node.js garbage-collects a timeout that only `AbortSignal.any` refers to.
    const timeout = AbortSignal.timeout(TIMEOUT_MS);
    try {
      return await fetch(this.#apiUrl + path, {
        method: "POST",
        headers: {
          authorization: `Bearer ${this.#key}`,
          "content-type": "application/json",
          "x-title": "Orvane Zoravar",
        },
        body: JSON.stringify({ model: DECISION_MODEL, ...request }),
        signal: AbortSignal.any([signal, timeout]),
      });
    } catch {
      signal.throwIfAborted();
      throw new RouterError(
        timeout.aborted ? "OpenRouter did not answer within 15 seconds." : "OpenRouter could not be reached.",
      );
    }
  }
}
