import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import { startWorkClock } from "./work-clock";

const PLAYER = "http://player.localhost/";
const RUNS = 5;
const RUN_MS = 1500;

/**
 * The source of a fake player whose bot speaks continuously. It sends audio levels twenty times a second, and a longer
 * caption with every fifth.
 */
const PLAYER_PAGE = `<!doctype html><script>
  const tell = (type, fields) => parent.postMessage({ ...fields, type: "sonvik:" + type }, "*");
  const words = [];
  addEventListener("message", ({ data: { type, id } }) => {
    if (type === "sonvik:hello") tell("ready");
    if (id) tell("result", { id, ok: true });
    if (type !== "sonvik:start") return;
    let ticks = 0;
    setInterval(() => {
      tell("levels", { input: Math.random(), output: Math.random(), speaking: true, userSpeaking: false });
      if (ticks++ % 5) return;
      words.push("word");
      tell("transcript", { turns: [{ id: "a", role: "assistant", text: words.slice(-40).join(" "), final: false }] });
    }, 50);
  });
</script>`;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a call over a thread of 2,000 messages against one over an empty thread",
    limit: 1.2,
    async measure() {
      const long = await callCost(2000);
      return long / (await callCost(0));
    },
  },
];

/** Returns the script time of a part of a call. Fails if the call changes the transcript behind it. */
function callCost(length: number): Promise<number> {
  return withPage("calls-page", async (page) => {
    await page.route(`${PLAYER}**`, (route) => route.fulfill({ body: PLAYER_PAGE, contentType: "text/html" }));
    await page.evaluate(([messages, player]) => globalThis.startCall(messages, player), [length, PLAYER] as const);
    const clock = await startWorkClock(page, "threadTicks", "ScriptDuration");
    const costs: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      const before = await clock();
      await page.waitForTimeout(RUN_MS);
      costs.push((await clock()) - before);
    }
    const changes = await page.evaluate(() => globalThis.transcriptChanges);
    if (changes > 0) throw new Error(`The transcript changed ${changes} times during the call`);
    return median(costs);
  });
}
