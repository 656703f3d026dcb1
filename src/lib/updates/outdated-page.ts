/** A page that is outdated again so soon after a reload gets the wrong files, and one more reload would not help. */
const MIN_TIME_BETWEEN_RELOADS_MS = 60_000;
const CHECK_TIMEOUT_MS = 10_000;

/**
 * Reloads the page if the app was updated or rebuilt since the page loaded, because the files that it has yet to load
 * are gone. Returns whether it reloads. Drafts are persisted as the page closes.
 */
export async function reloadIfOutdated(): Promise<boolean> {
  if (wasJustReloaded() || !(await isOutdated())) return false;
  console.info("[app] the app has changed since this page loaded; reloading");
  location.reload();
  return true;
}

function wasJustReloaded(): boolean {
  const [navigation] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return navigation?.type === "reload" && performance.now() < MIN_TIME_BETWEEN_RELOADS_MS;
}

/** The name of the entry script changes with every file that the page can load. */
async function isOutdated(): Promise<boolean> {
  const entry = document.querySelector('script[type="module"][src]')?.getAttribute("src");
  if (!entry) return false;
  try {
    const response = await fetch("/", { cache: "no-store", signal: AbortSignal.timeout(CHECK_TIMEOUT_MS) });
    return response.ok && !(await response.text()).includes(entry);
  } catch {
    return false; // The server is gone, so a reload would only lose the page.
  }
}
