import type { Page } from "playwright-core";
import { Faults } from "../platform/faults/faults";
import { openFonts } from "../platform/fonts/service";

/** Responds to the page's requests for the public web-font service with the local platform's fonts. */
export async function routeWebFonts(page: Page): Promise<void> {
  const service = openFonts({ faults: new Faults() });
  const serve = service.handlerForHost?.("fonts.localhost");
  await page.route(/^https:\/\/fonts\.(?:googleapis|gstatic)\.com\//, async (route) => {
    const response = await serve?.(new Request(route.request().url()));
    if (!response?.ok) return route.abort();
    const headers = Object.fromEntries(response.headers);
    return route.fulfill({ headers, body: Buffer.from(await response.arrayBuffer()) });
  });
}
