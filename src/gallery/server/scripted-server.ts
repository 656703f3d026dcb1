import { installLocalBackendInterception } from "@/orvane/backend/router/interception";
import { errorResponse } from "@/orvane/backend/router/responses";
import { abortable } from "@/orvane/sdk/abortable";
import { apiPathOf } from "./api-path";
import { registerDefaultRoutes } from "./default-routes";
import { serveDownloadLinks } from "./download-links";
import { createScriptedState, type ScriptedState } from "./scripted-state";

/** Faults to inject. Each request uses the faults that were set when it was sent. Event streams are not affected. */
export interface Faults {
  /** The delay of responses. Replacing the faults ends it. */
  readonly delayMs?: number;
  /** The requests to reject. "writes" includes every method except GET. A rejected request never reaches its route. */
  readonly refuse?: "none" | "writes" | "all";
  /** The HTTP status of rejected requests; 503 by default. */
  readonly status?: number;
  /** Limits the faults to requests whose "METHOD /api/path" contains this text. */
  readonly only?: string;
}

export interface ScriptedServer {
  readonly state: ScriptedState;
  /** All requests so far as "METHOD /api/path?query", oldest first. */
  readonly requests: readonly string[];
  faults(): Faults;
  /** Replaces all faults; `{}` clears them. */
  setFaults(faults: Faults): void;
  onFaultsChange(listener: () => void): () => void;
}

declare global {
  interface Window {
    /** The gallery's server, for control by end-to-end tests. */
    galleryServer?: ScriptedServer;
  }
}

/**
 * Serves the page's `/api/` requests from memory until the page closes. It uses the in-page backend's router and event
 * stream without that backend's routes, so scripts call `registerGet`, `emitFrame` and so on as real routes do.
 */
export function startScriptedServer(setUp?: (state: ScriptedState) => void): ScriptedServer {
  const state = createScriptedState();
  const requests: string[] = [];
  const listeners = new Set<() => void>();
  let faults: Faults = {};

  // The first matching route wins, so the screen's routes are registered first.
  setUp?.(state);
  registerDefaultRoutes(state);
  installLocalBackendInterception();
  serveDownloadLinks();

  const routedFetch = globalThis.fetch;
  globalThis.fetch = async (target, options) => {
    const path = apiPathOf(target);
    if (path === undefined) return routedFetch(target, options);
    const request = new Request(target, options);
    const line = `${request.method} ${path}`;
    requests.push(line);
    const { delayMs = 0, refuse = "none", status = 503 } = line.includes(faults.only ?? "") ? faults : {};
    if (delayMs > 0) await abortable(delay(delayMs), request.signal);
    const isRefused = refuse === "all" || (refuse === "writes" && request.method !== "GET");
    return isRefused ? errorResponse("The scripted server refused this request.", status) : routedFetch(request);
  };

  function delay(milliseconds: number): Promise<void> {
    return new Promise((resolve) => {
      const end = () => {
        clearTimeout(timer);
        listeners.delete(end);
        resolve();
      };
      const timer = setTimeout(end, milliseconds);
      listeners.add(end);
    });
  }

  window.galleryServer = {
    state,
    requests,
    faults: () => faults,
    setFaults(next) {
      faults = next;
      for (const listener of listeners) listener();
    },
    onFaultsChange(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  return window.galleryServer;
}
