import { saveFile } from "@/lib/files/save-file";
import { apiPathOf } from "./api-path";

/**
 * Makes download links to `/api/` work. The browser would send such requests to the web server, but in the gallery they
 * are handled in the page.
 */
export function serveDownloadLinks(): void {
  document.addEventListener("click", (event) => {
    const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>("a[download]") : null;
    const path = link && apiPathOf(link.href);
    if (!link || !path) return;
    event.preventDefault();
    void download(path, link.download);
  });
}

async function download(path: string, name: string): Promise<void> {
  const response = await fetch(path);
  if (response.ok) saveFile(await response.blob(), name);
  else console.error(`[gallery] ${path}: ${response.status}`);
}
