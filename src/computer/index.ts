import { lazy } from "@/lib/language/use-language";

export { useThreadComputer } from "./check/use-thread-computer";
export { ComputerPanelHost } from "./panel/computer-panel-host";
export { DESTINATIONS, useDestination } from "./screen/use-destination";

/** Loads on first use. Render it inside a `Suspense`. */
export const LocalVmWorkspace = lazy(async () => ({
  default: (await import("./local-vm-workspace/local-vm-workspace")).LocalVmWorkspace,
}));

/** Numbered source lines. It loads on first use: render it inside a `Suspense`. */
export const CodeFilePreview = lazy(async () => ({
  default: (await import("./previews/code-file-preview")).CodeFilePreview,
}));

/** A formatted document. It loads on first use: render it inside a `Suspense`. */
export const MarkdownFilePreview = lazy(async () => ({
  default: (await import("./previews/markdown-file-preview")).MarkdownFilePreview,
}));
