// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "handleDisabledFileLoadingAsSuccess": true } }
import { act, Component, type ComponentType, type ReactNode, Suspense } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { loadLaterMessages } from "./translate";
import { lazy } from "./use-language";

vi.mock(import("./translate"), async (load) => ({ ...(await load()), loadLaterMessages: vi.fn(async () => {}) }));

class Boundary extends Component<{ readonly children: ReactNode }, { readonly hasFailed: boolean }> {
  override state = { hasFailed: false };
  static getDerivedStateFromError = () => ({ hasFailed: true });
  override render = () => (this.state.hasFailed ? "Failed" : this.props.children);
}

const reload = vi.fn();
let root: ReturnType<typeof createRoot>;
beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  vi.useFakeTimers();
  for (const level of ["error", "info"] as const) vi.spyOn(console, level).mockReturnValue();
  vi.spyOn(location, "reload").mockImplementation(reload.mockClear());
  document.head.innerHTML = '<script type="module" src="/assets/index-old.js"></script>';
  root = createRoot(document.body);
});
afterEach(async () => {
  await act(async () => root.unmount());
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Plays the server: `entry` is the entry script of the build that it serves now. */
function serve(entry: string): void {
  vi.stubGlobal("fetch", async () => new Response(`<script type="module" src="/assets/${entry}.js"></script>`));
}

const Settings = () => "Settings";
const fetchError = new TypeError("Failed to fetch dynamically imported module");

/** Shows the screen in a new place and returns the page's text. */
async function open(Screen: ComponentType): Promise<string | null> {
  await act(async () =>
    root.render(
      <Boundary key={Math.random()}>
        <Suspense fallback="Loading">
          <Screen />
        </Suspense>
      </Boundary>,
    ),
  );
  return document.body.textContent;
}

test("a screen whose texts could not be loaded tries again at its next use", async () => {
  serve("index-old");
  vi.mocked(loadLaterMessages).mockRejectedValueOnce(fetchError);
  const Screen = lazy(async () => ({ default: Settings }));
  expect(await open(Screen)).toBe("Failed");
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(await open(Screen)).toBe("Settings");
  expect(reload).not.toHaveBeenCalled();
});

test("a page whose files are gone after an update reloads, but not again right after that", async () => {
  serve("index-new");
  const Screen = lazy<ComponentType>(() => Promise.reject(fetchError));
  expect(await open(Screen)).toBe("Loading");
  expect(reload).toHaveBeenCalledTimes(1);

  vi.spyOn(performance, "getEntriesByType").mockReturnValue([{ type: "reload" } as PerformanceNavigationTiming]);
  expect(await open(lazy<ComponentType>(() => Promise.reject(fetchError)))).toBe("Failed");
  expect(reload).toHaveBeenCalledTimes(1);
});
