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
      return attachDebugger(await openTab(request.url));
    case "command": {
      const { tabId, sessionId, method, params } = request;
      return chrome.debugger.sendCommand(sessionId ? { tabId, sessionId } : { tabId }, method, params);
    }
    case "release":
      return detachDebugger(request.tabId);
  }
}

async function openTab(/** @type {string} */ url) {
  const { id } = await chrome.tabs.create({ url });
  if (id === undefined) throw new Error("The browser opened no tab");
  return id;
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
  const tab = await attachDebugger(tabId).catch(() => {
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
