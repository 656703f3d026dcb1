import { describeObservation, type Observation } from "../browser/observation";
import { performAction } from "../browser/page-actions";
import type { ThreadBrowsers } from "../browser/thread-browsers";
import type { Surface } from "./surface";

/** Returns the page that a thread is using. Other calls of the thread can run between two steps. */
export function browserSurface(browsers: ThreadBrowsers, thread: string): Surface {
  let observation: Observation | undefined;
  /** The alerts and downloads of all steps. Each observation contains only the latest ones. */
  const alerts: string[] = [];
  const downloads: string[] = [];
  return {
    async observe(signal) {
      const { seen, started } = await browsers.runExclusively({ thread, signal }, async () => {
        const browser = await browsers.browserOf(thread);
        return { seen: await browser.observePage(signal), started: await browser.takeDownloads(signal) };
      });
      observation = seen;
      alerts.push(...seen.alerts);
      downloads.push(...started);
      return {
        place: seen.url,
        title: seen.title,
        text: seen.text,
        embeddedText: seen.embeddedText,
        hasDownloaded: started.length > 0,
        controls: seen.targets.map(({ ref, isNew = false, control }) => ({ ...control, ref, isNew })),
      };
    },
    perform: ({ action, control, text }, signal) =>
      browsers.runExclusively({ thread, signal }, async () => {
        const browser = await browsers.browserOf(thread);
        const { tab, target } = browser.target(observation?.id, control.ref);
        const resolveAllowedPath = () => Promise.reject(new Error("Fast mode uploads no files"));
        await performAction(tab, target, { ref: control.ref, action, text }, { signal, resolveAllowedPath });
      }),
    describe: () => ({
      ...(observation && describeObservation({ ...observation, alerts })),
      ...(downloads.length > 0 && { downloads }),
    }),
  };
}
