/// <reference types="chrome" />

// Connects the user's browser to Orvane on the same computer, and lets a bot use the tabs that the user has shared.
// While a bot uses a tab, the browser shows a bar whose Cancel button ends the access.

/**
 * @typedef {import("../shared/this-pc/chrome-extension").FromExtension} FromExtension
 * @typedef {import("../shared/this-pc/chrome-extension").ExtensionRequest & { id: number }} HostRequest
 */

const HOST_NAME = "com.orvane.zoravar";
const RETRY_MS = 5000;
const PROTOCOL_VERSION = "1.3";

/** @type {chrome.runtime.Port | undefined} */
let host;

/** @type {Set<number>} The ids of the tabs that bots are using. */
const tabs = new Set();

/**
 * The window in which the user was working when a bot last clicked. The click takes the focus from it.
 *
 * @type {ReturnType<typeof findUserWindow> | undefined}
 */
let userWindow;

function connectToApp() {
  if (host) return;
  const opened = chrome.runtime.connectNative(HOST_NAME);
  host = opened;
  opened.onMessage.addListener(respondToApp);
  opened.onDisconnect.addListener(() => {
    // The app is closed or not installed. Reading this property prevents the browser from logging the error.
    void chrome.runtime.lastError;
    host = undefined;
    for (const tabId of tabs) detachDebugger(tabId);
    setTimeout(connectToApp, RETRY_MS);
  });
  sendHello();
}

function sendHello() {
  send({ type: "hello", version: chrome.runtime.getManifest().version, userAgent: navigator.userAgent });
}

function send(/** @type {FromExtension} */ message) {
  host?.postMessage(message);
}

async function respondToApp(/** @type {HostRequest} */ request) {
  const { id } = request;
  try {
    send({ type: "response", id, result: (await performRequest(request)) ?? {} });
  } catch (error) {
    send({ type: "response", id, result: undefined, error: error instanceof Error ? error.message : String(error) });
  }
}

/** @returns {Promise<unknown>} */
async function performRequest(/** @type {HostRequest} */ request) {
  switch (request.type) {
    case "take": {
      const [tab] = await chrome.tabs.query({ active: true, lastFocusedWindow: true });
      // Extensions cannot access the browser's own pages, such as a new tab.
      const isPage = /^(?:https?:|about:blank)/.test(tab?.url ?? "");
      if (isPage && tab?.id !== undefined) return attachDebugger(tab.id);
      const tabId = await openTab("about:blank", tab?.windowId);
      await chrome.tabs.update(tabId, { active: true });
      return attachDebugger(tabId);
    }
    case "open": {
      // Open the tab in the window of the bots' newest tab, because the user may be watching that window.
      const latest = [...tabs].at(-1);
      const tabId = await openTab(request.url, latest && (await chrome.tabs.get(latest)).windowId);
      await showTab(tabId);
      return attachDebugger(tabId);
    }
    case "command": {
      const { tabId, sessionId, method, params } = request;
      // Do not pass this command on: it would take the focus from the window in which the user is typing.
      if (method === "Page.bringToFront") return showTab(tabId);
      // Do not await this: the release of the mouse button would be sent before the press.
      if (params?.type === "mousePressed") userWindow = findUserWindow();
      const result = await chrome.debugger.sendCommand(sessionId ? { tabId, sessionId } : { tabId }, method, params);
      if (params?.type === "mouseReleased") await returnFocus();
      return result;
    }
    case "release":
      return detachDebugger(request.tabId);
  }
}

async function openTab(/** @type {string} */ url, /** @type {number | undefined} */ windowId) {
  // An active tab would take the focus from the window in which the user is typing.
  const { id } = await chrome.tabs.create({ url, active: false, windowId });
  if (id === undefined) throw new Error("The browser opened no tab");
  return id;
}

/** Returns the window in which the user is working: the focused one, unless it shows a tab that a bot is using. */
async function findUserWindow() {
  const window = await chrome.windows.getLastFocused({ populate: true });
  const shown = window.tabs?.find(({ active }) => active);
  return window.focused && shown?.id !== undefined && !tabs.has(shown.id) ? window : undefined;
}

/** Makes a tab the active one of its window, unless the user is working in another tab there. */
async function showTab(/** @type {number} */ tabId) {
  const { windowId } = await chrome.tabs.get(tabId);
  if ((await findUserWindow())?.id !== windowId) await chrome.tabs.update(tabId, { active: true });
}

/** Returns the focus to the user's window after a bot's click, which moves it to the window of the clicked tab. */
async function returnFocus() {
  const window = userWindow;
  userWindow = undefined;
  try {
    const { id } = (await window) ?? {};
    if (id !== undefined) await chrome.windows.update(id, { focused: true });
  } catch {
    // Ignore the error: the user has closed the window.
  }
}

/** Switches back to the user's own tab if a bot's click has opened the new tab `tabId` in front of it. */
async function returnToUser(/** @type {number} */ tabId) {
  // `openerTabId` is the tab that was active before, which need not be the one with the link.
  const { active, openerTabId } = await chrome.tabs.get(tabId);
  if (active && openerTabId !== undefined && !tabs.has(openerTabId))
    await chrome.tabs.update(openerTabId, { active: true });
}

async function attachDebugger(/** @type {number} */ tabId) {
  if (tabs.has(tabId)) throw new Error("Another bot works in this tab");
  await chrome.debugger.attach({ tabId }, PROTOCOL_VERSION);
  tabs.add(tabId);
  const described = await chrome.debugger.sendCommand({ tabId }, "Target.getTargetInfo");
  return { tabId, .../** @type {{ targetInfo: { targetId: string, url: string } }} */ (described) };
}

async function detachDebugger(/** @type {number} */ tabId) {
  tabs.delete(tabId);
  await chrome.debugger.detach({ tabId }).catch(() => {
    // Ignore the error: the tab has been closed.
  });
}

chrome.debugger.onEvent.addListener(({ tabId, sessionId }, method, params) => {
  if (tabId === undefined || !tabs.has(tabId)) return;
  // The click lasts until the dialog is closed. Meanwhile, the user's next Enter would confirm it.
  if (method === "Page.javascriptDialogOpening") void returnFocus();
  send({ type: "event", tabId, sessionId, method, params: /** @type {Record<string, unknown>} */ (params) });
});

chrome.debugger.onDetach.addListener(({ tabId }) => {
  if (tabId !== undefined && tabs.delete(tabId)) send({ type: "released", tabId });
});

chrome.webNavigation.onCreatedNavigationTarget.addListener(async ({ sourceTabId, tabId }) => {
  if (!tabs.has(sourceTabId)) return;
  const tab = await returnToUser(tabId)
    .then(() => attachDebugger(tabId))
    .catch(() => {
      // Ignore the error: the tab was a popup that closed immediately.
    });
  if (tab) send({ type: "opened", openerTabId: sourceTabId, tab });
});

// Report the focused browser: if several are connected, bots use the most recent one.
chrome.windows.onFocusChanged.addListener((window) => {
  if (window !== chrome.windows.WINDOW_ID_NONE) sendHello();
});

// The browser stops this script when it is idle, so an alarm restarts it.
chrome.alarms.create("connect", { periodInMinutes: 0.5 });
chrome.alarms.onAlarm.addListener(connectToApp);
chrome.runtime.onStartup.addListener(connectToApp);
connectToApp();
