import { ignored } from "@shared/errors/ignored";
import type { Dialogs } from "../host/dialogs/dialogs";

export type AskUser = (message: string, detail: string) => Promise<"allow" | "deny">;

/** Returns a function that asks in a dialog of the shell. `bringForward` shows the app's window, which may be hidden. */
export function askUser(dialogs: Pick<Dialogs, "showMessage">, bringForward: () => Promise<void>): AskUser {
  return async (message, detail) => {
    await bringForward().catch(ignored("the question has a window of its own"));
    const question = { title: "Orvane Zoravar", message, detail, buttons: ["Allow", "Deny"] };
    return (await dialogs.showMessage(question)) === "Allow" ? "allow" : "deny";
  };
}
