import { parseIdePairingLink } from "@shared/code-remote/pairing-link";
import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";

/** The phone app names the link that started it whenever it is asked. */
let isLaunchHandled = false;

/** Calls back for each pairing link of Orvane Code that opens the phone app. Returns the function that stops it. */
export function watchIdePairingLinks(onLink: (link: string) => void): () => void {
  const app = phonePlugin("App");
  let isStopped = false;
  const pass = (link: string | undefined) => {
    if (!isStopped && link && parseIdePairingLink(link)) onLink(link);
  };
  app?.getLaunchUrl().then((launch) => {
    if (isStopped || isLaunchHandled) return;
    isLaunchHandled = true;
    pass(launch?.url);
  }, ignored("the app was started without a link"));
  const listening = app?.addListener("appUrlOpen", ({ url }) => pass(url));
  return () => {
    isStopped = true;
    listening?.then(({ remove }) => remove()).catch(ignored("there is nothing to remove"));
  };
}
