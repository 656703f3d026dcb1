import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { reportReleaseFailure } from "../control/switch-control";

/**
 * The absolute address of a live desktop. A relative link is resolved against the page's origin, where the host relays
 * the desktop.
 */
export function liveZoravarUrl(link: unknown, origin = location.origin): string {
  if (typeof link !== "string" || !link) throw new Error("The host did not return a live desktop link");
  return link.startsWith("/vps-viewer/") ? origin + link : link;
}

/**
 * Takes control of the computer and opens its live desktop in the shell's viewer. If the viewer does not open, control
 * is released. Rejects with a message for the user.
 */
export async function openRemoteDesktop({ id, name }: Pick<Bot, "id" | "name">): Promise<void> {
  const postToComputer = <Result>(action: string, json: object) =>
    fetchLocalApi<Result>(`/api/bots/${encodeURIComponent(id)}/computer/${action}`, { method: "POST", json });
  let isTaken = false;
  try {
    const viewer = desktopBridge()?.zoravarViewer;
    if (!viewer) throw new Error("The desktop viewer is unavailable in this build");
    await postToComputer("control", { action: "take" });
    isTaken = true;
    const { joinUrl } = await postToComputer<{ readonly joinUrl?: unknown }>("join", {});
    if (!(await viewer.open(liveZoravarUrl(joinUrl), `${name}'s live desktop`, id))) {
      throw new Error("Orvane Zoravar could not open the live desktop");
    }
  } catch (error) {
    if (isTaken) await postToComputer("control", { action: "release" }).catch(reportReleaseFailure);
    await postToComputer("viewer-close", {}).catch(ignored("the user learns that the desktop did not open"));
    throw error;
  }
}
