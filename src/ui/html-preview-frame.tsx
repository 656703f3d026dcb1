import type { CSSProperties } from "react";
import { SandboxedHtml } from "./sandboxed-html";

interface HtmlPreviewFrameProps {
  readonly html: string;
  readonly title: string;
  /** Allows the document to open popups. They inherit the sandbox. */
  readonly allowsPopups?: boolean;
  readonly className?: string;
  readonly style?: CSSProperties;
}

/** A sandboxed frame for HTML from a bot. Scripts run, but cannot access the app's page or storage. */
export function HtmlPreviewFrame({ html, title, allowsPopups, className = "size-full", style }: HtmlPreviewFrameProps) {
  return (
    <SandboxedHtml
      title={title}
      html={html}
      sandbox={`allow-scripts allow-forms allow-modals${allowsPopups ? " allow-popups" : ""}`}
      className={`scheme-light border-0 bg-white ${className}`}
      style={style}
    />
  );
}
