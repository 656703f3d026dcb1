import { createHash } from "node:crypto";
import { reasonOf } from "@shared/errors/reason";
import type { FromWorker } from "@shared/this-pc/worker-messages";
import { rejectOnAbort } from "../tools/reject-on-abort";
import { type Tool, type ToolArguments, ToolError } from "../tools/tool";
import type { Ledger, LedgerEntry } from "./ledger";

export interface Action {
  /** The tool's name. */
  readonly name: string;
  readonly args: ToolArguments;
  /** The id of the calling thread; "" for calls by the user's own apps. */
  readonly thread: string;
  readonly actionId: string;
  readonly waitedMs?: number | undefined;
}

export type Response =
  { readonly result: Readonly<Record<string, unknown>> } | { readonly code: string; readonly message: string };

interface Options {
  readonly ledger: Ledger;
  readonly send: (message: FromWorker) => void;
}

/** How many results to keep for callers that repeat an action after a lost connection. */
const MAX_KEPT = 50;

interface KnownAction {
  /** A hash of the tool's name and arguments. */
  readonly hash: string;
  /** The response for repeated calls. */
  readonly response: Promise<Response>;
}

/**
 * Runs tools, and reports and records their actions. An action with possible side effects runs only once: repeated
 * calls get the first response.
 */
export class Actions {
  readonly #ledger: Ledger;
  readonly #send: Options["send"];
  readonly #running = new Map<AbortController, string>();
  readonly #known = new Map<string, KnownAction>();

  constructor({ ledger, send }: Options) {
    this.#ledger = ledger;
    this.#send = send;
  }

  async run(tool: Tool, action: Action, signal: AbortSignal): Promise<Response> {
    if (tool.isReadOnly) return this.#perform(tool, action, signal);
    const key = JSON.stringify([action.thread, action.actionId]);
    const hash = createHash("sha256")
      .update(JSON.stringify([action.name, action.args]))
      .digest("base64");
    const known = this.#known.get(key);
    // Agents choose ids themselves, and may count from 1 again in each turn.
    if (known && known.hash !== hash) throw new ToolError("INVALID_ARGUMENTS", REUSED_ID);
    const earlier = known?.response ?? lostResponse(this.#ledger.find(action.thread, action.actionId));
    if (earlier) return earlier;
    const response = this.#perform(tool, action, signal);
    this.#known.set(key, { hash, response });
    const settled = await response;
    // Do not return an error again: a bot that repeats a stopped action would read that the user has stopped it again.
    // A failed action had no effect, so it may be repeated, for example after the user has shared a folder.
    const later =
      "result" in settled
        ? Promise.resolve({ result: { ...settled.result, repeated: REPEATED } })
        : lostResponse(this.#ledger.find(action.thread, action.actionId));
    if (later) this.#known.set(key, { hash, response: later });
    else this.#known.delete(key);
    const [oldest] = this.#known.keys();
    if (this.#known.size > MAX_KEPT && oldest !== undefined) this.#known.delete(oldest);
    return settled;
  }

  /** Aborts the running tools of a thread, or of all threads. */
  abort(reason: ToolError, thread?: string): void {
    for (const [controller, owner] of this.#running) {
      if (thread === undefined || owner === thread) controller.abort(reason);
    }
  }

  async #perform(tool: Tool, action: Action, signal: AbortSignal): Promise<Response> {
    const { name, args, thread, actionId, waitedMs } = action;
    const controller = new AbortController();
    const cancel = () => controller.abort(signal.reason);
    signal.addEventListener("abort", cancel);
    this.#running.set(controller, thread);
    const report = {
      type: "action",
      id: actionId,
      method: tool.usesDesktop ? `zoravar.${name}` : name,
      target: tool.target?.(args),
      label: tool.label(args),
      thread: thread || undefined,
    } as const;
    const record = (phase: LedgerEntry["phase"], error?: string) => {
      const { method, target } = report;
      if (!tool.isReadOnly) this.#ledger.write({ actionId, thread, method, target, phase, error, at: Date.now() });
    };
    /**
     * Does not throw. On a full disk, a successful action must not be reported as failed, because the agent would
     * repeat it.
     */
    const recordEnd: typeof record = (...end) => {
      try {
        record(...end);
      } catch {
        // If the worker crashes now, the action counts as interrupted.
      }
    };
    try {
      record("started");
      this.#send({ ...report, phase: "started" });
      const running = tool.run(args, { thread, signal: controller.signal, waitedMs });
      const result = await Promise.race([running, rejectOnAbort(controller.signal)]);
      recordEnd("completed");
      this.#send({ ...report, phase: "completed" });
      const effect = tool.isReadOnly ? "none" : "applied";
      return { result: { ...result, outcome: { actionId, status: "succeeded", effect } } };
    } catch (error) {
      const isAborted = controller.signal.aborted;
      const { code, message } = error instanceof ToolError ? error : { code: "FAILED", message: reasonOf(error) };
      const isUncertain = !tool.isReadOnly && (isAborted || (error instanceof ToolError && error.effect === "unknown"));
      recordEnd(isUncertain ? "unknown" : "failed", message);
      this.#send({ ...report, phase: isAborted ? "cancelled" : "failed", error: message });
      return { code, message: isUncertain ? `${message}. ${UNCERTAIN}` : message };
    } finally {
      signal.removeEventListener("abort", cancel);
      this.#running.delete(controller);
    }
  }
}

const UNCERTAIN = "It may have had an effect: look at the files or the screen before you repeat it";

const OTHER_ACTION = "For another action, pass another actionId";
const RUN_AGAIN = "To run it again, or for another action, pass another actionId";
const REPEATED = `Nothing was done now: this is the first result of this actionId. ${RUN_AGAIN}`;
const REUSED_ID = `This actionId belongs to an earlier action with other arguments, so nothing was done. ${OTHER_ACTION}. If this is the same action, look at its effect before you repeat it`;

/**
 * Returns the response for a repeated action without a result: it was cut off, or it ran before the worker restarted.
 * Returns undefined if the action may run.
 */
function lostResponse(entry: LedgerEntry | undefined): Promise<Response> | undefined {
  if (!entry || entry.phase === "failed") return undefined;
  const isDone = entry.phase === "completed";
  const message = isDone
    ? `This action has already run, and its result is no longer there. Do not repeat it: look at its effect instead. ${OTHER_ACTION}`
    : `This action was cut off. ${UNCERTAIN}. ${RUN_AGAIN}`;
  return Promise.resolve({ code: isDone ? "ALREADY_DONE" : "UNKNOWN_OUTCOME", message });
}
