import { reasonOf } from "@shared/problems/reason";
import { TriangleAlert } from "lucide-react";
import { useCallback, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useStore } from "@/store";
import { Button, Notice } from "@/ui";
import { restoreBot, type SidebarNotice as Said } from "./archive/archive-bots";

const SHOWN_MS = 5000;

/** Each notice is a new one, also when it says the same again. */
interface Shown extends Said {
  readonly key: string;
}

/** Says what came of work on bots and teams, or why it failed. */
export function useReports() {
  const [shown, setShown] = useState<Shown>();
  const report = useCallback((work: Promise<Said | undefined>) => {
    const say = (said: Said | undefined) => setShown(said && { ...said, key: crypto.randomUUID() });
    say(undefined);
    work.then(say, (problem: unknown) => say({ text: reasonOf(problem), isError: true }));
  }, []);
  return { shown, report, close: () => setShown(undefined) };
}

/** The last report, with the way back for a bot that was just archived. */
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
