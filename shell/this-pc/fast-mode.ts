import { reasonOf } from "@shared/errors/reason";
import {
  DECISION_MODEL,
  decisionResponse,
  FAST_KEY_PREFIX,
  isFastKey,
  type ModelRouter,
  modelRouter,
} from "@shared/this-pc/model-router";
import type { FromWorker, ToWorker } from "@shared/this-pc/worker-messages";
import { isRecord } from "@shared/values/is-record";
import type { SecretStore } from "../secrets/secret-store";

const TEST_TIMEOUT_MS = 15_000;
const SELF_TEST_TIMEOUT_MS = 300_000;
const FORM_MESSAGE = `That does not look like an OpenRouter key (it starts with ${FAST_KEY_PREFIX}).`;
const UNREADABLE_MESSAGE = "The saved key can't be read. Unlock this computer's keyring, or enter the key again.";

/** A request that checks the key, the connection to the model, and the response time. */
const TEST_REQUEST = {
  model: DECISION_MODEL,
  state: { page: { title: "Checkout", text: "Your cart: 1 item. Button: Place order" } },
  questions: {
    ready: {
      type: "noul",
      instructions: "Is there a button that places the order?",
      criteria: { true: "Yes, a Place order button is shown.", false: "No such button is shown." },
    },
  },
};

export type KeyTest =
  | { readonly ok: true; readonly ms: number; readonly model: string; readonly cost: number }
  | { readonly ok: false; readonly ms?: number; readonly error: string };

export interface FastModeOptions {
  readonly secrets: Pick<SecretStore, "get" | "set" | "delete" | "names">;
  /** Returns the name under which the key is stored. Each account has its own. */
  readonly secretName: () => string;
  readonly router: () => Promise<ModelRouter>;
  readonly isEnabled: () => boolean;
  /** Sends a message to the worker; dropped if none is running. */
  readonly send: (message: ToWorker) => void;
  /** Called when the status changes. */
  readonly onChange: () => void;
  readonly isPackaged: boolean;
}

/**
 * Manages the user's API key for fast mode. Only the worker and the model router receive it; the page only learns
 * whether a key is set.
 */
export class FastMode {
  readonly #options: FastModeOptions;
  readonly #selfTests = new Map<string, (report: unknown) => void>();
  #usage = { runs: 0, steps: 0, decisions: 0, cost: 0, seconds: 0 };
  #last: { status: string; steps: number; seconds: number; cost: number; at: number } | null = null;

  constructor(options: FastModeOptions) {
    this.#options = options;
  }

  status() {
    const { secrets, secretName, isEnabled } = this.#options;
    const usage = { ...this.#usage, last: this.#last };
    return { configured: secrets.names().includes(secretName()), enabled: isEnabled(), usage };
  }

  /**
   * Sends the key to the worker, or null if fast mode is disabled. Call this when the worker starts and when the
   * setting changes.
   */
  async sendToWorker(): Promise<void> {
    const { secrets, secretName, router, isEnabled, send } = this.#options;
    const { apiUrl } = await router();
    const key = isEnabled() ? await secrets.get(secretName()) : null;
    send({ type: "fast", key, enabled: isEnabled(), apiUrl });
  }

  /** Stores the key; null or "" deletes it. */
  async setKey(value: unknown): Promise<void> {
    const { secrets, secretName, onChange } = this.#options;
    if (value === null || value === undefined || value === "") await secrets.delete(secretName());
    else {
      const key = String(value).trim();
      if (!isFastKey(key)) throw new Error(FORM_MESSAGE);
      await secrets.set(secretName(), key);
    }
    await this.sendToWorker();
    onChange();
  }

  /** Tests the given key or, without one, the stored key. Never rejects. */
  async testKey(value?: unknown): Promise<KeyTest> {
    const typed = typeof value === "string" ? value.trim() : "";
    const key = typed || (await this.#options.secrets.get(this.#options.secretName()));
    if (!key) return { ok: false, error: this.status().configured ? UNREADABLE_MESSAGE : "No key to test yet." };
    if (!isFastKey(key)) return { ok: false, error: FORM_MESSAGE };
    return testFastKey(key, await this.#options.router());
  }

  /** Runs fast mode on a site and resolves with the worker's full report. For development only. */
  selfTest(job: unknown): Promise<unknown> {
    if (this.#options.isPackaged) return Promise.reject(new Error("Not available in a packaged app"));
    const { goal, url, values } = isRecord(job) ? job : {};
    const id = this.#newSelfTestId();
    return new Promise((resolve) => {
      const settle = (report: unknown) => {
        clearTimeout(timeout);
        this.#selfTests.delete(id);
        resolve(report);
      };
      const timeout = setTimeout(() => settle({ error: "timed out after 5 minutes" }), SELF_TEST_TIMEOUT_MS);
      this.#selfTests.set(id, settle);
      this.#options.send({
        ...{ type: "fastSelfTest", id, goal: typeof goal === "string" ? goal : "" },
        ...(typeof url === "string" && { url }),
        ...(isRecord(values) && { values }),
      });
    });
  }

  /** Handles the worker's messages about fast mode. */
  receive(message: Extract<FromWorker, { type: "fast-usage" | "fast-selftest" }>): void {
    if (message.type === "fast-selftest") {
      this.#selfTests.get(message.id)?.(message);
      return;
    }
    const { status, steps, decisions, cost, seconds } = message;
    const { runs, ...before } = this.#usage;
    this.#usage = {
      runs: runs + 1,
      steps: before.steps + steps,
      decisions: before.decisions + decisions,
      cost: before.cost + cost,
      seconds: before.seconds + seconds,
    };
    this.#last = { status, steps, seconds, cost, at: Date.now() };
    this.#options.onChange();
  }

  /** Returns a unique id, also for tests that start in the same millisecond. */
  #newSelfTestId(): string {
    let time = Date.now();
    while (this.#selfTests.has(`st${time.toString(36)}`)) time++;
    return `st${time.toString(36)}`;
  }
}

/**
 * Sends a small test request to the model router. The page detects a definitive rejection by certain words in the error
 * text.
 */
export async function testFastKey(key: string, { apiUrl, creditsPage }: ModelRouter): Promise<KeyTest> {
  const start = Date.now();
  const ask = (path: string) =>
    fetch(apiUrl.replace(/\/+$/, "") + path, {
      method: "POST",
      headers: { authorization: `Bearer ${key}`, "content-type": "application/json", "x-title": "Orvane Zoravar" },
      body: JSON.stringify(TEST_REQUEST),
      signal: AbortSignal.timeout(TEST_TIMEOUT_MS),
    });
  try {
    let response = await ask("/v1/systemone");
    if (response.status === 404) response = await ask("/alpha/decisions");
    const body: unknown = await response.json().catch((error) => {
      if (error.name === "TimeoutError") throw error;
    });
    const ms = Date.now() - start;
    const routerMessage = (length: number) => {
      const message = isRecord(body) && isRecord(body.error) ? body.error.message : undefined;
      return typeof message === "string" && message ? `: ${message.slice(0, length)}` : "";
    };
    const { status } = response;
    const failedTest = (error: string): KeyTest => ({ ok: false, ms, error });
    if (status === 401 || status === 403)
      return failedTest(`OpenRouter rejected this key (${status}${routerMessage(160)}).`);
    if (status === 402) return failedTest(`This OpenRouter account has no credits. Add some at ${creditsPage}.`);
    if (!response.ok) return failedTest(`OpenRouter answered ${status}${routerMessage(120)}.`);
    const { data } = decisionResponse.safeParse(body);
    if (!data?.answers.ready) return failedTest("OpenRouter answered, but not with a decision.");
    return { ok: true, ms, model: data.model ?? DECISION_MODEL, cost: data.usage?.cost ?? 0 };
  } catch (error) {
    const isTimeout = error instanceof Error && error.name === "TimeoutError";
    const message = isTimeout
      ? "OpenRouter did not answer within 15 seconds."
      : `Could not reach OpenRouter (${reasonOf(error)}).`;
    return { ok: false, ms: Date.now() - start, error: message };
  }
}

/** Returns the model router: ORVANE_FAST_BASE_URL if set, otherwise the local platform's stand-in or OpenRouter. */
export async function findModelRouter(platformSettings: Promise<object>): Promise<ModelRouter> {
  const settings = await platformSettings;
  const standIn = "modelRouterUrl" in settings ? String(settings.modelRouterUrl) : undefined;
  const router = modelRouter(standIn);
  return { ...router, apiUrl: process.env.ORVANE_FAST_BASE_URL || router.apiUrl };
}
