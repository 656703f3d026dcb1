import type { CSSProperties } from "react";
import { SandboxedHtml } from "./sandboxed-html";

interface HtmlPreviewFrameProps {
  readonly html: string;
  readonly title: string;
  /** Allows the document to open popups. They inherit the sandbox. */
  readonly allowsPopups?: boolean;
  /** Called when the user follows a relative link. Without it, such links do nothing. */
  readonly onLink?: (reference: string) => void;
  readonly className?: string;
  readonly style?: CSSProperties;
}

/** A sandboxed frame for HTML from a bot. Scripts run, but cannot access the app's page or storage. */
export function HtmlPreviewFrame(props: HtmlPreviewFrameProps) {
  const { html, title, allowsPopups, onLink, className = "size-full", style } = props;
  return (
    <SandboxedHtml
      title={title}
      html={html}
      onLink={onLink}
      sandbox={`allow-scripts allow-forms allow-modals${allowsPopups ? " allow-popups" : ""}`}
      className={`scheme-light border-0 bg-white ${className}`}
      style={style}
    />
  );
}
