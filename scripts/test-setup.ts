import { vi } from "vitest";

/**
 * Gives `vi.waitFor` and `vi.waitUntil` the patience of `expect.poll`, for which Vitest has a setting. Their default of
 * one second is too short on a busy machine, and they return as soon as the condition holds.
 */
const TIMEOUT_MS = 50_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, withTimeout(options));
vi.waitUntil = (callback, options) => waitUntil(callback, withTimeout(options));

function withTimeout(options: Parameters<typeof waitFor>[1]) {
  return typeof options === "number" ? options : { timeout: TIMEOUT_MS, ...options };
}
