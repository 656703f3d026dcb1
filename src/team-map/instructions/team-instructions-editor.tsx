import { Save } from "lucide-react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { formatNumber } from "@/lib/language/format-number";
import { currentLanguage, translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { utf8ByteLength } from "@/lib/text/utf8";
import { Button, Dialog, ErrorLine, LoadedView, Skeleton, TextArea, useQuestion } from "@/ui";
import { classNames } from "@/ui/class-names";

interface Instructions {
  readonly text: string;
  /** A date that `Date.parse` accepts; missing until the first save. */
  readonly updatedAt?: string | number | null;
  /** The limit in UTF-8 bytes. */
  readonly maxBytes: number;
}

const EMPTY: Instructions = { text: "", maxBytes: 24_000 };

const TEXT = z.string();

const PLACEHOLDER = `Goals
- Ship the Windows onboarding refresh

Decisions
- Keep customer data local

Preferences
- Use concise weekly updates`;

export interface TeamInstructionsEditorProps {
  /** The key of the team; empty for the default team. */
  readonly section: string;
  readonly label: string;
  readonly onClose: () => void;
}

/**
 * Edits the instructions that every bot of a team gets. They can be saved only once the stored ones have been shown.
 */
export function TeamInstructionsEditor({ section, label, onClose }: TeamInstructionsEditorProps) {
  const path = `/api/section-context?section=${encodeURIComponent(section)}`;
  const loading = useApiResource<Partial<Instructions>>(path);
  const { value: stored } = loading.loaded;
  const { text: savedText, updatedAt, maxBytes } = { ...EMPTY, ...stored };
  const input = useKeptInput(`instructions of team ${section}`, savedText, TEXT);
  const { value: text, isChanged } = input;
  const title = translate("team.instructionsTitle", { name: label });
  const saving = useAction({ key: path, title });
  const [ask, question] = useQuestion();
  const bytes = utf8ByteLength(text);
  const isTooLong = bytes > maxBytes;

  const saveInstructions = () =>
    saving.run(async () => {
      const response = await fetchLocalApi<Partial<Instructions>>(path, { method: "PUT", json: { text } });
      const saved = { text, updatedAt, maxBytes, ...response };
      loading.replace(saved);
      input.change((typed) => (typed === text ? undefined : typed));
    });

  async function close() {
    if (saving.isRunning) return;
    const isConfirmed =
      !isChanged ||
      (await ask({
        title: translate("team.instructionsDiscard"),
        body: "What you have changed since the last save will be lost.",
        confirmLabel: "Discard changes",
        tone: "danger",
      }));
    if (!isConfirmed) return;
    input.discard();
    onClose();
  }

  return (
    <Dialog
      wide
      title={title}
      description={translate("team.instructionsHint")}
      closeLabel={translate("team.instructionsClose")}
      isCloseDisabled={saving.isRunning}
      onClose={() => void close()}
      footer={
        <>
          <Button size="large" disabled={saving.isRunning} onClick={() => void close()}>
            {translate("common.cancel")}
          </Button>
          <Button
            size="large"
            variant="accent"
            icon={<Save />}
            busy={saving.isRunning}
            disabled={!stored || !isChanged || isTooLong}
            onClick={() => void saveInstructions()}
          >
            {translate("team.instructionsSave")}
          </Button>
        </>
      }
    >
      <LoadedView
        of={loading}
        loading={
          <div role="status">
            <span className="sr-only">{translate("team.instructionsLoading")}</span>
            <Skeleton className="h-65 rounded-md" />
          </div>
        }
      >
        {() => (
          <>
            <TextArea
              autoFocus
              resizable
              label={title}
              className="font-mono"
              rows={14}
              placeholder={PLACEHOLDER}
              value={text}
              onChange={({ target }) => input.change(target.value)}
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
      </LoadedView>
      <ErrorLine text={saving.error} />
      {question}
    </Dialog>
  );
}

function formatDate(date: string | number): string {
  return new Date(date).toLocaleString(currentLanguage(), { dateStyle: "medium", timeStyle: "short" });
}
