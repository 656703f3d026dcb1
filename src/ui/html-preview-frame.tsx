import type { CSSProperties } from "react";
import type { PageServices } from "@/lib/workspace/use-page-links";
import { SandboxedHtml } from "./sandboxed-html";

interface HtmlPreviewFrameProps extends PageServices {
  readonly html: string;
  readonly title: string;
  /**
   * Whether the user has opened this very file. Only such a page may open popups and dialogs. Browsers show a page's
   * dialogs over the whole app and in the app's name, so a hostile page could ask for a password or block the app for
   * good.
   */
  readonly isOpenedByUser?: boolean;
  readonly className?: string;
  readonly style?: CSSProperties;
}

/** A sandboxed frame for HTML from a bot. Scripts run, but cannot access the app's page or storage. */
export function HtmlPreviewFrame(props: HtmlPreviewFrameProps) {
  const { isOpenedByUser, className = "size-full", ...frameProps } = props;
  return (
    <SandboxedHtml
      {...frameProps}
      sandbox={`allow-scripts allow-forms${isOpenedByUser ? " allow-popups allow-modals" : ""}`}
      className={`scheme-light border-0 bg-white ${className}`}
    />
  );
}
