import tailwind from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

/** Module tests lie beside their module; the journeys in `e2e/` start an app each and drive a real browser. */
export default defineConfig({
  plugins: [react(), tailwind()],
  resolve: { tsconfigPaths: true },
  build: {
    outDir: "dist/page",
    target: "es2023",
    chunkSizeWarningLimit: 2000,
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: "modules",
          sequence: { groupOrder: 0 },
          testTimeout: 20_000,
          include: ["{src,shared,shell,platform,worker,code-app,scripts}/**/*.test.{ts,tsx}"],
        },
      },
      {
        extends: true,
        test: {
          name: "journeys",
          include: ["e2e/**/*.test.ts"],
          testTimeout: 120_000,
          hookTimeout: 60_000,
          // What a journey waits for comes when it comes: only a fault makes it wait this long.
          expect: { poll: { timeout: 15_000 } },
          // Each has an app and a browser of its own: more at once only wait for each other.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
