import { type ReactNode, use } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadRef } from "@/lib/references/thread-titles";
import { InlineButton, Tooltip } from "@/ui";
import { ThreadDirectoryContext } from "./thread-directory-provider";

/** An inline link that opens another thread. */
export function ThreadLinkButton({ thread, children }: { readonly thread: ThreadRef; readonly children: ReactNode }) {
  const { openThread } = use(ThreadDirectoryContext);
  const { title, botName, threadId, ambiguous } = thread;
  const hint = ambiguous
    ? translate("chat.openThreadOn", { title, name: botName })
    : translate("chat.openThread", { title });
  return (
    <Tooltip text={hint}>
      <InlineButton
        data-thread-link={threadId}
        aria-description={hint}
        onClick={() => openThread(thread)}
        className="cursor-pointer text-accent-text underline decoration-accent-text/40 underline-offset-3 transition-colors hover:decoration-accent-text"
      >
        {children}
      </InlineButton>
    </Tooltip>
  );
}
