import type { CSSProperties } from "react";
import { SandboxedHtml } from "./sandboxed-html";

interface HtmlPreviewFrameProps {
  readonly html: string;
  readonly title: string;
  /**
   * Whether the user has opened this very file. Only such a page may open popups and dialogs. Browsers show a page's
   * dialogs over the whole app and in the app's name, so a hostile page could ask for a password or block the app for
   * good.
   */
  readonly isOpenedByUser?: boolean;
  /** See `SandboxedHtml`. */
  readonly onLink?: (reference: string, isClicked: boolean) => void;
  /** See `SandboxedHtml`. */
  readonly itemsKey?: string;
  /** See `SandboxedHtml`. */
  readonly query?: string;
  readonly className?: string;
  readonly style?: CSSProperties;
}

/** A sandboxed frame for HTML from a bot. Scripts run, but cannot access the app's page or storage. */
export function HtmlPreviewFrame(props: HtmlPreviewFrameProps) {
  const { html, title, isOpenedByUser, itemsKey, query, onLink, className = "size-full", style } = props;
  return (
    <SandboxedHtml
      title={title}
      html={html}
      itemsKey={itemsKey}
      query={query}
      onLink={onLink}
      sandbox={`allow-scripts allow-forms${isOpenedByUser ? " allow-popups allow-modals" : ""}`}
      className={`scheme-light border-0 bg-white ${className}`}
      style={style}
    />
  );
}
