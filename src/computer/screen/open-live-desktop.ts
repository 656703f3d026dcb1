import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { type ControlAction, reportReleaseFailure } from "../control/switch-control";

interface LiveDesktop {
  readonly bot: Pick<Bot, "id" | "name">;
  readonly link: string | undefined;
  /** Whether the user already has control. */
  readonly isHeld: boolean;
  readonly changeControl: (action: ControlAction) => Promise<unknown>;
  /** Returns false once the thread or its computer has changed. Nothing may be opened then. */
  readonly isCurrent: () => boolean;
}

/**
 * Takes control of the Local VM and opens its live desktop. If that fails, control is released, unless the user had it
 * before. Rejects with a message for the user.
 */
export async function openLiveDesktop(desktop: LiveDesktop): Promise<void> {
  const { isHeld, changeControl, isCurrent } = desktop;
  const bridge = desktopBridge();
  // A popup blocker allows a new tab only during the click.
  const tab = bridge?.zoravarViewer || bridge?.openExternal ? null : window.open("", "_blank");
  if (tab) tab.opener = null;
  let isTaken = false;
  try {
    if (!isHeld) {
      await changeControl("take");
      isTaken = true;
    }
    if (!isCurrent()) throw new StaleError();
    await openViewer(desktop, tab);
    if (!isCurrent()) {
      await bridge?.zoravarViewer?.close(desktop.bot.id);
      throw new StaleError();
    }
  } catch (error) {
    tab?.close();
    if (isTaken) await changeControl("release").catch(reportReleaseFailure);
    if (!(error instanceof StaleError) && isCurrent()) throw error;
  }
}

/** Thrown to end an outdated attempt without showing an error. */
class StaleError extends Error {}

async function openViewer({ bot, link }: LiveDesktop, tab: Window | null): Promise<void> {
  if (!link) throw new Error(translate("computer.err.noZoravarLink"));
  const { zoravarViewer, openExternal } = desktopBridge() ?? {};
  if (zoravarViewer) {
    const title = translate("computer.viewerTitle", { name: bot.name });
    if (!(await zoravarViewer.open(link, title, bot.id))) throw new Error(translate("computer.err.openZoravar"));
  } else if (openExternal) {
    if ((await openExternal(link)) === false) throw new Error(translate("computer.err.openZoravarLink"));
  } else if (tab) tab.location.href = link;
  else throw new Error(translate("computer.err.popupBlocked"));
}
