import { useEffect } from "react";
import { Banner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useDesignDocument, useDesignSession, useEditorState } from "../session-context";

const NOTICE_MS = 2_200;

/** Shows why the design could not be saved or read, and the current notice. */
export function MessageBanner() {
  const { editor } = useDesignSession();
  const failure = useDesignDocument(({ saveError, error }) => (saveError ? `Couldn't save: ${saveError}` : error));
  const notice = useEditorState((state) => state.notice);
  const isHistoryOpen = useEditorState((state) => state.historyOpen);

  useEffect(() => {
    if (!notice) return undefined;
    const timer = setTimeout(() => editor.set({ notice: null }), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [editor, notice]);

  if (!failure && !notice) return null;
  return (
    <div
      className={classNames(
        "wrap-anywhere pointer-events-none absolute left-6 z-10 flex flex-col items-center gap-2",
        isHistoryOpen ? "top-24 right-81" : "top-3 right-6", // clear of the version's buttons
      )}
    >
      {failure && (
        <div className="max-w-xl rounded-lg bg-card shadow-md">
          <Banner>{failure}</Banner>
        </div>
      )}
      {notice && (
        <p role="status" className="max-w-xl rounded-lg bg-card px-3 py-1.5 shadow-md">
          {notice}
        </p>
      )}
    </div>
  );
}
