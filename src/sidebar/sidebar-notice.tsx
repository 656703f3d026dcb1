import { reasonOf } from "@shared/errors/reason";
import { TriangleAlert } from "lucide-react";
import { useCallback, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useStore } from "@/store";
import { Button, Notice } from "@/ui";
import { restoreBot, type SidebarNotice as Said } from "./archive/archive-bots";

const SHOWN_MS = 5000;

/** A unique key remounts the notice, restarting its timeout even when the text repeats. */
interface Shown extends Said {
  readonly key: string;
}

/** Holds the notice for the result or error of the latest bot or team operation. */
export function useReports() {
  const [shown, setShown] = useState<Shown>();
  const report = useCallback((work: Promise<Said | undefined>) => {
    const show = (notice: Said | undefined) => setShown(notice && { ...notice, key: crypto.randomUUID() });
    show(undefined);
    work.then(show, (error: unknown) => show({ text: reasonOf(error), isError: true }));
  }, []);
  return { shown, report, close: () => setShown(undefined) };
}

/** Shows the latest notice, with an Undo button if a bot was just archived. */
export function SidebarNotice({ shown, report, close }: ReturnType<typeof useReports>) {
  const store = useStore();
  if (!shown) return null;
  const { key, text, isError, archived } = shown;
  return (
    <Notice
      key={key}
      durationMs={SHOWN_MS}
      onClose={close}
      action={
        archived && (
          <Button variant="plain" className="text-accent-text!" onClick={() => report(restoreBot(store, archived))}>
            {translate("common.undo")}
          </Button>
        )
      }
    >
      {isError ? (
        <span className="flex items-center gap-2 text-danger">
          <TriangleAlert />
          {text}
        </span>
      ) : (
        text
      )}
    </Notice>
  );
}
