import type { ThisPcStep } from "./this-pc-forms";

/**
 * One action of the agent. A message is parsed line by line, and each line that matches one of the forms in
 * `forms.ts` becomes a step. Quotes and backticks mark literal values; they are optional where the line is unambiguous.
 */
export type Step =
  | ThisPcStep
  | { readonly does: "run"; readonly command: string }
  | { readonly does: "write"; readonly path: string; readonly text: string }
  | { readonly does: "read"; readonly path: string }
  | { readonly does: "replace"; readonly from: string; readonly to: string; readonly path: string }
  | { readonly does: "list"; readonly path: string }
  | { readonly does: "search"; readonly text: string }
  | { readonly does: "find"; readonly pattern: string }
  | { readonly does: "show-file"; readonly path: string }
  | { readonly does: "browse"; readonly address: string; readonly target?: string }
  | { readonly does: "delete"; readonly path: string }
  | { readonly does: "send"; readonly text: string; readonly receiver: string }
  | { readonly does: "tell-words"; readonly count: number }
  | { readonly does: "say"; readonly text: string }
  | { readonly does: "think"; readonly seconds: number }
  | { readonly does: "ask"; readonly question: string; readonly options: readonly string[] }
  /** A plan, of which the first `done` items are completed. The turn ends after item number `until`. */
  | { readonly does: "plan"; readonly items: readonly string[]; readonly done: number; readonly until: number }
  | { readonly does: "carry-on" }
  | { readonly does: "remember"; readonly text: string }
  | { readonly does: "forget"; readonly text: string }
  | { readonly does: "learn"; readonly text: string }
  | { readonly does: "list-skills" }
  | { readonly does: "use-skill"; readonly name: string }
  /** If the name or text is empty, it is taken from the user's last request. */
  | { readonly does: "save-skill"; readonly name: string; readonly text: string }
  | { readonly does: "set-up-itself" }
  /** `item` is the item's id, such as "essentials/weekly-review". */
  | { readonly does: "add-from-marketplace"; readonly item: string }
  | { readonly does: "set-up-from-template"; readonly template: string }
  | { readonly does: "create-routine"; readonly task: string; readonly time: RoutineTime }
  | { readonly does: "add-webhook"; readonly name: string }
  | { readonly does: "check-in"; readonly responsibility: string }
  | { readonly does: "brief" }
  /**
   * `change` is the command or path of the change to reverse, possibly shortened. Without it, the last change is
   * reversed.
   */
  | { readonly does: "undo"; readonly change?: string | undefined; readonly after?: string | undefined }
  | { readonly does: "show"; readonly page: string }
  | { readonly does: "serve"; readonly folder: string; readonly port: number }
  | { readonly does: "deploy"; readonly folder: string }
  | { readonly does: "fetch"; readonly address: string }
  | { readonly does: "search-web"; readonly text: string }
  | { readonly does: "call"; readonly tool: string; readonly input: string }
  | { readonly does: "connect"; readonly app: string }
  /** An empty `account` means the bot's only account. Without `text`, the notes are listed. */
  | { readonly does: "use-app"; readonly app: string; readonly account: string; readonly text?: string }
  | { readonly does: "thank"; readonly app: string }
  | { readonly does: "hand-over"; readonly bot: string; readonly text: string }
  | { readonly does: "list-missed" }
  | { readonly does: "fail"; readonly error: string }
  | { readonly does: "repeat"; readonly times: number }
  | { readonly does: "name-model" }
  | { readonly does: "describe-recording" }
  | { readonly does: "introduce" }
  | { readonly does: "help" }
  | { readonly does: "show-workspace" }
  | { readonly does: "set-up" }
  // Steps that the agent adds by itself; no form produces them.
  | { readonly does: "compare"; readonly previous: string }
  | { readonly does: "write-notes"; readonly transcript: string }
  | { readonly does: "recall-call"; readonly said: readonly string[] }
  | { readonly does: "receive"; readonly files: readonly string[] }
  | { readonly does: "wonder"; readonly text: string }
  | { readonly does: "decline-floor"; readonly bot: string }
  | { readonly does: "leave-out"; readonly lines: readonly string[] };

/** A time of day as "HH:MM", or a number of minutes from now. */
type RoutineTime =
  | { readonly daily: string; readonly inMinutes?: undefined }
  | { readonly inMinutes: number; readonly daily?: undefined };
