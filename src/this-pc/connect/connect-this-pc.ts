import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { stopShortcutText } from "@/lib/computer/this-pc-status";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable, useObservable } from "@/lib/observable/observable";

const CONNECT_TIMEOUT_MS = 30_000;

export interface ConnectQuestion {
  /** The first line is the question; the rest explains what connecting means. */
  readonly text: string;
  readonly answer: (isAccepted: boolean) => void;
}

const dialog = new Observable<{ readonly question: ConnectQuestion | undefined }>({ question: undefined });

/** Asks the user whether bots may work on this computer. `ConnectThisPcDialogHost` shows the question. */
export function askToConnectThisPc(status: LocalComputerStatus): Promise<boolean> {
  dialog.get().question?.answer(false);
  return new Promise((resolve) => {
    const asked: ConnectQuestion = {
      text: connectThisPcPrompt(status),
      answer(isAccepted) {
        if (dialog.get().question === asked) dialog.change({ question: undefined });
        resolve(isAccepted);
      },
    };
    dialog.change({ question: asked });
  });
}

export function useConnectQuestion(): ConnectQuestion | undefined {
  return useObservable(dialog).question;
}

/** Pairs this computer with the user's account, unless it is paired with it already. */
export async function connectThisPc(): Promise<LocalComputerStatus> {
  const { state } = await fetchLocalApi<{ readonly state: LocalComputerStatus }>("/api/local-computer/connect", {
    method: "POST",
    timeoutMs: CONNECT_TIMEOUT_MS,
  });
  return state;
}

export function connectThisPcPrompt(
  status: Pick<LocalComputerStatus, "deviceName" | "zoravarSupported" | "stopShortcut">,
): string {
  return [
    `Connect ${status.deviceName} to Orvane?`,
    "",
    "A thread set to This PC can read and change files in the folders you pick, and run commands and programs on this computer. The folder limits file access only: a command or program can reach anything your user account can.",
    ...(status.zoravarSupported
      ? ['With "Apps, mouse and keyboard" on, it can also see your screen and type, click and open any app.']
      : []),
    "",
    `You can press Stop at any time (${stopShortcutText(status)}), and move a thread back to Cloud from this same menu. Quitting Orvane Zoravar disconnects this computer.`,
  ].join("\n");
}
