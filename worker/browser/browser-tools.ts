import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { pictureSize } from "@shared/values/picture-size";
import type { Frame } from "playwright-core";
import { z } from "zod";
import { parseArguments } from "../tools/arguments";
import { type Tool, type ToolArguments, type ToolCall, type ToolContext, ToolError, type ToolSet } from "../tools/tool";
import { UserChrome } from "./chrome/user-chrome";
import { changeText, EXTRACT_LIMITS, extractContent } from "./extract";
import { findJoinedNumbers } from "./joined-numbers";
import { describeObservation, elementOf, MORE_TEXT, readEmbedded } from "./observation";
import {
  type ActionReport,
  type PageAction,
  pageAction,
  performAction,
  releaseModifiers,
  toBrowserKeys,
} from "./page-actions";
import { readShadowText } from "./page-controls";
import { scrollPage } from "./scroll-page";
import type { ThreadBrowser } from "./thread-browser";
import { ThreadBrowsers } from "./thread-browsers";
import { findUnrenderedEntries } from "./unrendered-entries";

/** Time to wait after typing, because many pages debounce their search field, often by half a second. */
const TYPING_PAUSE_MS = 600;

type Result = Readonly<Record<string, unknown>>;

interface BrowserTool<Schema extends z.ZodType> extends Pick<Tool, "isReadOnly"> {
  /** Whether the tool starts the thread's browser if none is open. */
  readonly mayStart?: boolean;
  readonly args: Schema;
  readonly label: string;
  readonly run: (args: z.infer<Schema>, browser: ThreadBrowser, call: ToolCall) => Promise<Result>;
}

const actArguments = z
  .object({ observationId: z.string(), actions: z.array(pageAction).min(1).optional() })
  .and(z.union([pageAction, z.object({ actions: z.array(pageAction).min(1) })]));

/** Creates the tools for web pages, and the browsers that they use. */
export function createBrowserTools(context: ToolContext): ToolSet & { readonly browsers: ThreadBrowsers } {
  const chrome = new UserChrome(context);
  const browsers = new ThreadBrowsers(context, chrome);

  const tools = {
    browser_open: tool({
      args: z.object({ url: z.string().min(1), newTab: z.boolean().default(false) }),
      label: "Opening a page",
      mayStart: true,
      async run({ url, newTab }, browser, { signal }) {
        await browser.open(webAddress(url), newTab, signal);
        return describePage(browser, signal);
      },
    }),
    browser_observe: tool({
      args: z.object({}),
      label: "Looking at the page",
      isReadOnly: true,
      run: (_args, browser, { signal }) => describePage(browser, signal),
    }),
    browser_act: tool({
      args: actArguments,
      label: "Working on the page",
      async run(args, browser, call) {
        const isBatch = args.actions !== undefined;
        const actions = args.actions ?? [pageAction.parse(args)];
        return performActions({ observationId: args.observationId, actions, isBatch }, browser, call);
      },
    }),
    browser_press: tool({
      args: z.object({ key: z.string().min(1) }),
      label: "Pressing a key",
      async run({ key }, browser, { signal }) {
        const { tab } = browser;
        const name = toBrowserKeys(key);
        if (tab.dialog && (name === "Enter" || name === "Escape")) {
          const { dialog } = tab;
          tab.dialog = undefined;
          await (name === "Enter" ? dialog.accept(tab.dialogText) : dialog.dismiss());
        } else {
          await tab
            .perform(() => tab.page.keyboard.press(name))
            .catch(async (error) => {
              await releaseModifiers(tab.page);
              throw error;
            });
        }
        return describePage(browser, signal);
      },
    }),
    browser_scroll: tool({
      args: z.object({
        direction: z.enum(["up", "down", "left", "right"]).default("down"),
        /** The distance, as a multiple of the viewport's height. */
        amount: z.coerce.number().positive().max(50).default(0.8),
        ref: z.string().optional(),
        observationId: z.string().optional(),
      }),
      label: "Scrolling",
      async run({ direction, amount, ref, observationId }, browser, { signal }) {
        browser.tab.requireNoDialog();
        const element = ref ? await elementOf(browser.target(observationId, ref).target) : undefined;
        const sign = direction === "up" || direction === "left" ? -1 : 1;
        const isSideways = direction === "left" || direction === "right";
        // Treat large numbers as pixels, because some agents use them.
        const screens = sign * (amount > 20 ? amount / 800 : amount);
        await scrollPage(browser.tab.page, element, { screens, isSideways });
        return describePage(browser, signal);
      },
    }),
    browser_back: tool({
      args: z.object({}),
      label: "Going back",
      async run(_args, browser, { signal }) {
        const { tab } = browser;
        tab.requireNoDialog();
        const went = await tab.perform(() => tab.page.goBack({ waitUntil: "domcontentloaded", signal }));
        if (!went && tab.page.url() === "about:blank") throw new ToolError("FAILED", "There is no page to go back to.");
        return describePage(browser, signal);
      },
    }),
    browser_tabs: tool({
      args: z.object({}),
      label: "Looking at the tabs",
      isReadOnly: true,
      run: async (_args, browser) => ({ tabs: await describeTabs(browser) }),
    }),
    browser_switch_tab: tool({
      args: z.object({ pageId: z.string() }),
      label: "Switching tabs",
      async run({ pageId }, browser, { signal }) {
        await browser.showTab(pageId);
        return describePage(browser, signal);
      },
    }),
    browser_extract: tool({
      args: z.object({ mode: z.enum(["text", "links", "tables"]).default("text"), selector: z.string().optional() }),
      label: "Reading the page",
      isReadOnly: true,
      async run({ mode, selector }, browser) {
        const { tab } = browser;
        const { page } = tab;
        tab.requireNoDialog();
        const query = { mode, selector, limits: EXTRACT_LIMITS };
        const readContent = async (frame: Frame) => {
          const found = await frame.evaluate(extractContent, query);
          const readable = found && changeText(found, await findJoinedNumbers(frame));
          const unrendered = await findUnrenderedEntries(frame);
          const content = readable && { ...readable, ...(unrendered && { moreText: MORE_TEXT[unrendered] }) };
          if (!content || mode !== "text" || selector) return content;
          const componentText = await frame.evaluate(readShadowText, EXTRACT_LIMITS.text);
          return { ...content, ...(componentText && { componentText }) };
        };
        const found = await tab.perform(async () => ({
          content: await readContent(page.mainFrame()),
          embedded: await readEmbedded(page, readContent),
        }));
        tab.requireNoDialog();
        const embedded = found?.embedded.filter((content) => content !== undefined) ?? [];
        if (!found?.content && embedded.length === 0)
          throw new ToolError("NOT_FOUND", `${selector ? `"${selector}"` : "The page"} was not found.`);
        const result = { url: page.url(), title: await tab.readTitle(), ...found?.content };
        return embedded.length > 0 ? { ...result, embedded } : result;
      },
    }),
    browser_screenshot: tool({
      args: z.object({ fullPage: z.boolean().default(false) }),
      label: "Taking a screenshot",
      isReadOnly: true,
      async run({ fullPage }, browser, call) {
        const { page } = browser.tab;
        browser.tab.requireNoDialog();
        const options = { type: "jpeg", quality: 80, scale: "css", fullPage, signal: call.signal } as const;
        const bytes = await page.screenshot(options);
        const { width = 0, height = 0 } = pictureSize(bytes) ?? {};
        const path = await context.deliverPicture({ bytes, mime: "image/jpeg", width, height }, call);
        return { path, width, height, url: page.url() };
      },
    }),
    browser_use_chrome: {
      label: () => "Connecting to your browser",
      run: (_args: ToolArguments, call: ToolCall) =>
        browsers.runExclusively(call, async () => describePage(await browsers.borrowTab(call), call.signal)),
    },
    browser_use_orvane: {
      label: () => "Handing your tab back",
      run: (_args: ToolArguments, call: ToolCall) =>
        browsers.runExclusively(call, async () => {
          await browsers.returnToOwnBrowser(call.thread);
          return { browser: "orvane", next: "browser_open opens a page in your own browser." };
        }),
    },
  } satisfies Record<string, Tool>;

  return {
    tools,
    browsers,
    receive(message) {
      chrome.receive(message);
      if (message.type === "signInOpen") void browsers.signIns.openWindow(message.url);
      if (message.type === "signInSites") void browsers.signIns.reportSites();
      if (message.type === "halt" && message.isSignOut) void browsers.close();
      if (message.type === "signInClear") {
        browsers
          .clearSignIns()
          .catch((error) => browsers.signIns.reportSites(`The sign-ins could not be deleted: ${error.message}`));
      }
    },
    start: () => chrome.listen().catch((error) => context.log(`the Chrome extension can't connect: ${error.message}`)),
    halt: (thread) => browsers.releaseTabs(thread),
    forgetThread: (thread) => browsers.forgetThread(thread),
    async close() {
      chrome.close();
      await browsers.close();
    },
  };

  function tool<Schema extends z.ZodType>({
    args: schema,
    label,
    run,
    isReadOnly,
    mayStart,
  }: BrowserTool<Schema>): Tool {
    return {
      label: () => label,
      target: ({ url, selector }) => [url, selector].find((value) => typeof value === "string") as string | undefined,
      ...(isReadOnly && { isReadOnly }),
      run: (args, call) => {
        const parsed = parseArguments(schema, args);
        return browsers.runExclusively(call, async () =>
          run(parsed, await browsers.browserOf(call.thread, { mayStart }), call),
        );
      },
    };
  }

  /** Runs actions that refer to one observation. Stops when an action fails or the page changes to another document. */
  async function performActions(
    { observationId, actions, isBatch }: { observationId: string; actions: readonly PageAction[]; isBatch: boolean },
    browser: ThreadBrowser,
    call: ToolCall,
  ): Promise<Result> {
    const resolveAllowedPath = (path: string) => context.resolveAllowedPath(path, call.thread);
    const reports: (ActionReport & { readonly ref: string })[] = [];
    let stopped: string | undefined;
    // Find all targets first: an error must mean that nothing was done, because the agent may then repeat the batch.
    const found = actions.map((action) => ({ action, ...browser.target(observationId, action.ref) }));
    for (const { action, tab, target } of found) {
      const { documents, dialog } = tab;
      try {
        reports.push({
          ref: action.ref,
          ...(await performAction(tab, target, action, { signal: call.signal, resolveAllowedPath })),
        });
      } catch (error) {
        call.signal.throwIfAborted();
        if (!(error instanceof ToolError) || reports.length === 0) throw error;
        stopped = `${error.code}: ${error.message}`;
        break;
      }
      if (reports.length === actions.length) break;
      await tab.waitUntilSettled(call.signal);
      if (tab.documents !== documents || browser.tab !== tab) stopped = "The page changed to another one.";
      else if (tab.dialog && tab.dialog !== dialog) stopped = "The page asks a question.";
      if (stopped) break;
    }
    if (!stopped && actions.at(-1)?.action === "fill") await wait(TYPING_PAUSE_MS, undefined, { signal: call.signal });
    const after = await describePage(browser, call.signal);
    if (!isBatch) return { ...reports[0], ...after };
    return {
      ran: `ran ${reports.length} of ${actions.length}`,
      ...(stopped && { stopped }),
      results: reports,
      ...after,
    };
  }
}

/** Observes the page after an action and returns its description. */
async function describePage(browser: ThreadBrowser, signal: AbortSignal): Promise<Result> {
  const observation = await browser.observePage(signal);
  const downloads = await browser.takeDownloads(signal);
  return {
    ...describeObservation(observation),
    ...(browser.isTheirs && { browser: "the user's own" }),
    ...(browser.tabs.length > 1 && { otherTabs: browser.tabs.length - 1 }),
    ...(downloads.length > 0 && { downloads }),
  };
}

function describeTabs(browser: ThreadBrowser): Promise<Result[]> {
  return Promise.all(
    browser.tabs.map(async (tab) => ({
      pageId: tab.id,
      url: tab.page.url(),
      title: tab.dialog ? "" : await tab.readTitle().catch(ignored("the page is closed or loading", "")),
      ...(browser.isShown(tab) && { current: true }),
    })),
  );
}

/**
 * Adds a scheme to an address that has none. Rejects `file:` URLs, because only the file tools check the approved
 * folders.
 */
export function webAddress(text: string): string {
  const isLocal = /^(?:localhost|127\.|0\.0\.0\.0|\[::1\])/.test(text);
  const url = /^[a-z][a-z\d+.-]*:(?!\d)/i.test(text) ? text : `${isLocal ? "http" : "https"}://${text}`;
  if (!URL.canParse(url)) throw new ToolError("INVALID_ARGUMENTS", `"${text}" is not a web address.`);
  if (/^https?:$/.test(new URL(url).protocol)) return url;
  throw new ToolError(
    "INVALID_ARGUMENTS",
    "Only http and https addresses can be opened. To show a local file, serve its folder at 127.0.0.1 with process_start and open that address.",
  );
}
