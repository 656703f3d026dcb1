/// <reference types="chrome" />

// Connects the user's browser to Orvane on the same computer, and lets a bot use the tabs that the user has shared. The
// browser shows a bar in such a tab, whose Cancel button ends the access.

/**
 * @typedef {import("../shared/this-pc/chrome-extension").FromExtension} FromExtension
 * @typedef {import("../shared/this-pc/chrome-extension").ExtensionRequest & { id: number }} HostRequest
 */

const HOST_NAME = "com.orvane.zoravar";
const RETRY_MS = 5000;
const PROTOCOL_VERSION = "1.3";

/** @type {chrome.runtime.Port | undefined} */
let host;

/** The ids of the tabs that bots are using. */
const tabs = new Set();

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
      return attachDebugger(isPage && tab?.id !== undefined ? tab.id : await openTab("about:blank"));
    }
    case "open":
      return attachDebugger(await openTab(request.url, !(await isUserInOtherTab())));
    case "command": {
      const { tabId, sessionId, method, params } = request;
      if (method === "Page.bringToFront" && (await isUserInOtherTab())) return {};
      return chrome.debugger.sendCommand(sessionId ? { tabId, sessionId } : { tabId }, method, params);
    }
    case "release":
      return detachDebugger(request.tabId);
  }
}

async function openTab(/** @type {string} */ url, active = true) {
  const { id } = await chrome.tabs.create({ url, active });
  if (id === undefined) throw new Error("The browser opened no tab");
  return id;
}

/**
 * Whether the user is working in a tab that no bot uses. Bots must not bring another one to the front then, because it
 * would receive what the user is typing.
 */
async function isUserInOtherTab() {
  const window = await chrome.windows.getLastFocused({ populate: true });
  const shown = window.tabs?.find(({ active }) => active);
  return window.focused && shown?.id !== undefined && !tabs.has(shown.id);
}

/** Shows the user's own tab again if a link that a bot has clicked opened `tabId` in front of it. */
async function returnToUser(/** @type {number} */ tabId) {
  // The browser calls the tab that was in front the opener, not the one with the link.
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
