import type { IdeCommandRequest } from "@shared/code-remote/commands";
import type { IdeCommandResult } from "@shared/code-remote/records";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { postIdeCommand, readIdeResult } from "../relay";

/** The delays before each poll for a command's result, in milliseconds. */
export const IDE_RESULT_POLL_DELAYS = [1500, 3000, 6000, 12_000] as const;
/** The delays for commands that read a file or a page, which take longer. */
export const IDE_LONG_POLL_DELAYS = [700, 1000, 1500, 2000, 3000, 4000, 5000, 6000, 8000, 10_000, 12_000] as const;

/** "unconfirmed": the computer has received the command, but no result has arrived in time. */
export type IdeCommandOutcome =
  | { readonly kind: "done"; readonly result: IdeCommandResult }
  /** `isRefused`: the computer has rejected the command. Otherwise, it may or may not have received the command. */
  | { readonly kind: "failed"; readonly message: string; readonly isRefused: boolean }
  | { readonly kind: "unconfirmed" };

export interface RunIdeCommandOptions {
  readonly delays: readonly number[];
  /** Identifies the command across retries: the computer runs it only once per id. */
  readonly attemptId?: string;
  /** Called when the command was sent, or could not be sent. */
  readonly onPosted?: (isSent: boolean) => void;
}

/** Sends a command and waits for its result. Never rejects. */
export async function runIdeCommand(
  command: IdeCommandRequest,
  { delays, attemptId, onPosted }: RunIdeCommandOptions,
): Promise<IdeCommandOutcome> {
  let commandId: string;
  try {
    commandId = await postIdeCommand(command, attemptId);
  } catch (failure) {
    onPosted?.(false);
    return { kind: "failed", message: reasonOf(failure), isRefused: false };
  }
  onPosted?.(true);
  for (const delay of delays) {
    await new Promise((resolve) => setTimeout(resolve, delay));
    const result = await readIdeResult(commandId).catch(ignored("the next attempt may succeed"));
    if (result?.ok) return { kind: "done", result };
    if (result) return { kind: "failed", message: result.error || "Orvane Code could not do that.", isRefused: true };
  }
  return { kind: "unconfirmed" };
}
