import { ignored } from "@shared/errors/ignored";
import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import type { Dialogs } from "../host/dialogs/dialogs";

export type AskUser = (message: string, detail: string) => Promise<"allow" | "deny">;

/**
 * Returns a function that asks the user in a dialog of the shell. Asks one question at a time, because a double click
 * would answer two overlapping dialogs. `bringForward` shows the app's window, which may be hidden.
 */
export function askUser(dialogs: Pick<Dialogs, "showMessage">, bringForward: () => Promise<void>): AskUser {
  let last: Promise<unknown> = Promise.resolve();
  const ask = async (message: string, detail: string) => {
    await bringForward().catch(ignored("the question has a window of its own"));
    const question = { title: "Orvane Zoravar", message, detail: revealHiddenText(detail), buttons: ["Allow", "Deny"] };
    return (await dialogs.showMessage(question)) === "Allow" ? "allow" : "deny";
  };
  return (message, detail) => {
    const answer = last.then(() => ask(message, detail));
    last = answer.catch(ignored("the caller handles the error"));
    return answer;
  };
}
