import { vi } from "vitest";

/**
 * The default timeout of `vi.waitFor` and `vi.waitUntil`, equal to that of `expect.poll`. Vitest has no setting for
 * them, and their default of one second is too short on a busy machine.
 */
const TIMEOUT_MS = 50_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, withTimeout(options));
vi.waitUntil = (callback, options) => waitUntil(callback, withTimeout(options));

function withTimeout(options: Parameters<typeof waitFor>[1]) {
  return typeof options === "number" ? options : { timeout: TIMEOUT_MS, ...options };
}
