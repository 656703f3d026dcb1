import { useEffect } from "react";
import { Banner } from "@/ui";
import { useDesignDocument, useDesignSession, useEditorState } from "../session-context";

const NOTICE_MS = 2_200;

/** Shows why the design could not be saved or read, or else the current notice. */
export function MessageBanner() {
  const { editor } = useDesignSession();
  const failure = useDesignDocument(({ saveError, error }) => (saveError ? `Couldn't save: ${saveError}` : error));
  const notice = useEditorState((state) => state.notice);

  useEffect(() => {
    if (!notice) return undefined;
    const timer = setTimeout(() => editor.set({ notice: null }), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [editor, notice]);

  if (!failure && !notice) return null;
  return (
    <div className="pointer-events-none absolute inset-x-6 top-3 z-10 flex justify-center">
      <div className="wrap-anywhere max-w-xl rounded-lg bg-card shadow-md">
        {failure ? (
          <Banner>{failure}</Banner>
        ) : (
          <p role="status" className="px-3 py-1.5">
            {notice}
          </p>
        )}
      </div>
    </div>
  );
}
