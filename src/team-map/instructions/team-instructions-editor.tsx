import { Save } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { formatNumber } from "@/lib/language/format-number";
import { currentLanguage, translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { utf8Length } from "@/lib/text/utf8";
import { Banner, Button, Dialog, Spinner, TextArea, useQuestion } from "@/ui";
import { classNames } from "@/ui/class-names";

interface Instructions {
  readonly text: string;
  /** A date that `Date.parse` accepts; missing until the first save. */
  readonly updatedAt?: string | number | null;
  /** The limit in UTF-8 bytes. */
  readonly maxBytes: number;
}

const EMPTY: Instructions = { text: "", maxBytes: 24_000 };

const PLACEHOLDER = `Goals
- Ship the Windows onboarding refresh

Decisions
- Keep customer data local

Preferences
- Use concise weekly updates`;

export interface TeamInstructionsEditorProps {
  /** The key of the team. Use it as the React key too. */
  readonly section: string;
  readonly label: string;
  readonly onClose: () => void;
}

/** Edits the instructions that every bot of a team gets. They can be saved only once the stored ones have been shown. */
export function TeamInstructionsEditor({ section, label, onClose }: TeamInstructionsEditorProps) {
  const [stored, setStored] = useState<Instructions>();
  const [text, setText] = useState("");
  const { running, error, run } = useNamedAction<"load" | "save">();
  const [ask, question] = useQuestion();
  const { text: savedText, updatedAt, maxBytes } = stored ?? EMPTY;
  const isLoading = running === "load" || (!stored && !error);
  const isSaving = running === "save";
  const isChanged = text !== savedText;
  const bytes = utf8Length(text);
  const isTooLong = bytes > maxBytes;
  const path = `/api/section-context?section=${encodeURIComponent(section)}`;
  const title = translate("team.instructionsTitle", { name: label });

  const load = () =>
    run("load", async () => {
      const loaded = { ...EMPTY, ...(await fetchLocalApi<Partial<Instructions>>(path)) };
      setStored(loaded);
      // After a failed load, the user may have typed something already.
      setText((typed) => [loaded.text, typed].filter(Boolean).join("\n\n"));
    });
  const loadFirst = useEffectEvent(load);
  useEffect(() => void loadFirst(), []);

  const save = () =>
    run("save", async () => {
      const response = await fetchLocalApi<Partial<Instructions>>(path, { method: "PUT", json: { text } });
      const saved = { text, updatedAt, maxBytes, ...response };
      setStored(saved);
      setText(saved.text);
    });

  async function close() {
    if (isSaving) return;
    const isConfirmed =
      !isChanged ||
      (await ask({
        title: translate("team.instructionsDiscard"),
        body: "What you have changed since the last save will be lost.",
        confirmLabel: "Discard changes",
        tone: "danger",
      }));
    if (isConfirmed) onClose();
  }

  return (
    <Dialog
      wide
      title={title}
      description={translate("team.instructionsHint")}
      closeLabel={translate("team.instructionsClose")}
      isCloseDisabled={isSaving}
      onClose={() => void close()}
      footer={
        <>
          <Button size="large" disabled={isSaving} onClick={() => void close()}>
            {translate("common.cancel")}
          </Button>
          <Button
            size="large"
            variant="accent"
            icon={<Save />}
            busy={isSaving}
            disabled={!stored || !isChanged || isTooLong}
            onClick={() => void save()}
          >
            {translate("team.instructionsSave")}
          </Button>
        </>
      }
    >
      {isLoading ? (
        <div className="grid min-h-65 place-items-center">
          <Spinner label={translate("team.instructionsLoading")} />
        </div>
      ) : (
        <>
          <TextArea
            autoFocus
            resizable
            label={title}
            className="font-mono"
            rows={14}
            placeholder={PLACEHOLDER}
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
          <div className="mt-2 flex items-start justify-between gap-4 text-ink-secondary text-sm">
            <p>
              Keep durable team facts here. Private notes stay in each bot's own Memory.
              {updatedAt && ` Last saved ${formatDate(updatedAt)}.`}
            </p>
            <p className={classNames("flex-none tabular-nums", isTooLong && "text-danger")}>
              {`${formatNumber(bytes)} / ${formatNumber(maxBytes)} bytes`}
            </p>
          </div>
        </>
      )}
      {error && (
        <div className="mt-3">
          <Banner action={!stored && <Button onClick={() => void load()}>Try again</Button>}>{error}</Banner>
        </div>
      )}
      {question}
    </Dialog>
  );
}

function formatDate(date: string | number): string {
  return new Date(date).toLocaleString(currentLanguage(), { dateStyle: "medium", timeStyle: "short" });
}
