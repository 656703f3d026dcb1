import { ignored } from "@shared/errors/ignored";
import type { AppWindow } from "../host/app-window";
import type { Dialogs } from "../host/dialogs/dialogs";

const CLOSE = "Close";

interface Options {
  readonly window: Pick<AppWindow, "fireBeforeUnload" | "bringForward">;
  readonly dialogs: Pick<Dialogs, "showMessage">;
  readonly title: string;
}

/** Asks the user whether the app may close, if the page has unsaved work. Resolves to whether it may. */
export async function confirmClose({ window, dialogs, title }: Options): Promise<boolean> {
  if (!(await window.fireBeforeUnload())) return true;
  await window.bringForward().catch(ignored("the question has a window of its own"));
  const question = {
    title,
    message: "Close Orvane now?",
    detail: "It is still sending, recording, importing or saving something, which would be lost or end half way.",
    buttons: ["Keep open", CLOSE],
  };
  const answer = await dialogs.showMessage(question).catch(ignored("a window that cannot ask must still close", CLOSE));
  return answer === CLOSE;
}
