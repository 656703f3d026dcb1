import { useEffect } from "react";
import { Banner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useDesignDocument, useDesignSession, useEditorState } from "../session-context";

const HINT_MS = 2_200;

/** Shows the error if the design could not be saved or loaded, or else the current hint. */
export function MessageBanner() {
  const { editor } = useDesignSession();
  const failure = useDesignDocument(({ saveError, error }) => (saveError ? `Couldn't save: ${saveError}` : error));
  const hint = useEditorState((state) => state.hint);
  const isHistoryOpen = useEditorState((state) => state.historyOpen);

  useEffect(() => {
    if (!hint) return undefined;
    const timer = setTimeout(() => editor.set({ hint: null }), HINT_MS);
    return () => clearTimeout(timer);
  }, [editor, hint]);

  if (!failure && !hint) return null;
  return (
    <div
      className={classNames(
        "wrap-anywhere pointer-events-none absolute left-6 z-10 flex flex-col items-center gap-2",
        isHistoryOpen ? "top-24 right-81" : "top-3 right-6", // Keeps clear of the version history's buttons.
      )}
    >
      {failure && (
        <div className="max-w-xl rounded-lg bg-card shadow-md">
          <Banner>{failure}</Banner>
        </div>
      )}
      {hint && (
        <p role="status" className="max-w-xl rounded-lg bg-card px-3 py-1.5 shadow-md">
          {hint}
        </p>
      )}
    </div>
  );
}
