import { parseIdePairingLink } from "@shared/code-remote/pairing-link";
import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";

/** The phone app reports its launch link on every request, so remember that it has been handled. */
let isLaunchHandled = false;

/** Calls back for each Orvane Code pairing link that opens the phone app. Returns a function that stops it. */
export function watchIdePairingLinks(onLink: (link: string) => void): () => void {
  const app = phonePlugin("App");
  let isStopped = false;
  const reportLink = (link: string | undefined) => {
    if (!isStopped && link && parseIdePairingLink(link)) onLink(link);
  };
  app?.getLaunchUrl().then((launch) => {
    if (isStopped || isLaunchHandled) return;
    isLaunchHandled = true;
    reportLink(launch?.url);
  }, ignored("the app was started without a link"));
  const listening = app?.addListener("appUrlOpen", ({ url }) => reportLink(url));
  return () => {
    isStopped = true;
    listening?.then(({ remove }) => remove()).catch(ignored("there is nothing to remove"));
  };
}
