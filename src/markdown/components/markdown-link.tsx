import { type ReactNode, use } from "react";
import { linkLocalPath } from "@/lib/links/local-path";
import { isThreadLink, parseThreadLink } from "@/lib/references/thread-links";
import { resolveThreadRef } from "@/lib/references/thread-titles";
import { ThreadDirectoryContext, ThreadLinkButton } from "@/threads";
import type { Direction } from "../source/text-direction";
import { FileRefLink } from "./file-ref-link";

export interface MarkdownLinkProps {
  /** Already sanitised by `markdownUrlTransform`. */
  readonly href: string;
  readonly dir: Direction;
  readonly children: ReactNode;
}

/** A link to another thread, a file on the bot's computer or an external URL. */
export function MarkdownLink({ href, dir, children }: MarkdownLinkProps) {
  if (isThreadLink(href)) return <ThreadLink href={href}>{children}</ThreadLink>;
  const path = linkLocalPath(href);
  if (path !== undefined) return <FileRefLink path={path}>{children}</FileRefLink>;
  // An empty href was rejected as unsafe, and a fragment has no target in the app.
  if (href === "" || href.startsWith("#")) return children;
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      dir={dir}
      // `relative` puts the link above the icon of a file link right before it, which would otherwise take its clicks.
      className="relative break-words text-accent-text underline decoration-accent-text/40 underline-offset-3 transition-colors [unicode-bidi:isolate] hover:decoration-accent-text"
    >
      {children}
    </a>
  );
}

/** Falls back to plain text if the thread no longer exists. */
function ThreadLink({ href, children }: { readonly href: string; readonly children: ReactNode }) {
  const { threads, currentBotId } = use(ThreadDirectoryContext);
  const address = parseThreadLink(href);
  const thread = address && resolveThreadRef(threads, address, currentBotId);
  return thread ? <ThreadLinkButton thread={thread}>{children}</ThreadLinkButton> : children;
}
