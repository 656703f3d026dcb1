import { useId, useState } from "react";
import { BOT_FIELD_LIMITS } from "@/lib/bots/field-limits";
import { formatNumber } from "@/lib/language/format-number";
import type { Loading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { SoulDocument } from "@/lib/records/bot-profile";
import { withoutMarkerLines } from "@/lib/soul/marked-block";
import { utf8ByteLength } from "@/lib/text/utf8";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { MessageMarkdown } from "@/markdown";
import { useStore } from "@/store";
import { Banner, Button, ErrorLine, LoadedView, Skeleton, TextArea } from "@/ui";
import { classNames } from "@/ui/class-names";
import { botPath, useBotResource } from "../bot-api";
import { Hint, RefusedNote, ScrollBox } from "../section-parts";
import type { SectionProps } from "../use-bot-settings-derived";
import { type SoulText, useProfileText } from "../use-profile-text";
import { firstLineSentence } from "./first-line-sentence";

/** A longer blurb is probably meant as instructions. */
const LONG_BLURB_LENGTH = 400;

type FileAction = "apply-file" | "discard-file";

export function SoulSection({ bot, derived }: SectionProps) {
  const file = useBotResource<SoulDocument>(bot.id, "soul");
  // While the soul has not loaded, the field must not look empty: typing into it would overwrite the soul.
  const saved = bot.soul ?? file.loaded.value?.soul;
  return (
    <>
      <Hint>Who this bot is and the rules it never breaks. Always in its context.</Hint>
      {saved === undefined ? (
        <LoadedView of={file} loading={<Skeleton className="h-64" />}>
          {() => null}
        </LoadedView>
      ) : (
        <SoulEditor bot={bot} derived={derived} saved={saved} file={file} />
      )}
    </>
  );
}

interface SoulEditorProps extends SectionProps {
  readonly saved: string;
  readonly file: Loading<SoulDocument>;
}

function SoulEditor({ bot, derived, saved, file }: SoulEditorProps) {
  const store = useStore();
  const labelId = useId();
  const soul = useProfileText(bot.id, "soul", saved, (text) => utf8ByteLength(text) <= BOT_FIELD_LIMITS.soul);
  const [isEditing, setEditing] = useState(false);
  const document = file.loaded.value;
  const fileAction = useAction({ key: `soul file of ${bot.id}`, title: `SOUL.md of ${bot.name}` });
  const isBusy = fileAction.isRunning;
  const bytes = utf8ByteLength(soul.text);
  const isOverLimit = bytes > BOT_FIELD_LIMITS.soul;
  const isBlank = soul.text.trim() === "";
  const isUnsaved = soul.isUnsaved || (isOverLimit && soul.text !== saved);

  function resolveDrift(action: FileAction, { fileText, revision }: SoulDocument) {
    if (fileText === undefined) return;
    void fileAction.run(async () => {
      await store.flushBotPatches(bot.id);
      const request = { method: "POST", json: { fileText, expectedRevision: revision } };
      await fetchLocalApi(botPath(bot.id, `soul/${action}`), request).finally(file.reload);
    });
  }
  /**
   * Copies the blurb to the soul, and shortens the blurb only if that succeeded. It fails for a bot without an agent,
   * and if somebody else has written a soul meanwhile.
   */
  async function moveBlurb() {
    const { id, description } = bot;
    derived.patch({ soul: description, soulBefore: saved });
    const moved = await store.flushBotPatches(id);
    if (moved?.soul?.trim() === description.trim()) derived.patch({ description: firstLineSentence(description) });
  }

  return (
    <div className="grid grid-cols-1 gap-2">
      <div className="flex min-h-control flex-wrap items-center justify-between gap-2">
        <span id={labelId} className="font-medium">
          Standing instructions (SOUL.md)
        </span>
        {isBlank && bot.description.length > LONG_BLURB_LENGTH && (
          <Button disabled={isBusy} onClick={moveBlurb}>
            Move instructions into SOUL.md
          </Button>
        )}
        {!isBlank && !isOverLimit && (
          <Button disabled={isBusy} onClick={() => setEditing(!isEditing)}>
            {isEditing ? "Done" : "Edit"}
          </Button>
        )}
      </div>
      {document?.drift && <DriftBanner file={document} isBusy={isBusy} onResolve={resolveDrift} />}
      {soul.theirs !== undefined && <ConflictBanner soul={soul} theirs={soul.theirs} />}
      <ErrorLine text={fileAction.error} />
      {isEditing || isOverLimit || isBlank ? (
        <TextArea
          resizable
          rows={14}
          autoFocus={isEditing}
          aria-labelledby={labelId}
          aria-invalid={isOverLimit || isUnsaved}
          disabled={isBusy}
          className="font-mono text-sm [font-variant-ligatures:none]"
          placeholder="Who this bot is and the rules it never breaks. Keep it short; put step-by-step procedure into a skill."
          value={soul.text}
          onChange={({ target }) => {
            setEditing(true);
            soul.change(target.value);
          }}
        />
      ) : (
        <ScrollBox label="Standing instructions" className="max-h-105 min-h-30 rounded-lg border px-4 py-3.5">
          <MessageMarkdown text={withoutMarkerLines(soul.text)} isFile />
        </ScrollBox>
      )}
      {!isOverLimit && <RefusedNote field={soul} />}
      <div className="flex flex-wrap-reverse justify-end gap-x-3 gap-y-1">
        <Hint className="wrap-anywhere flex-1 basis-60">
          In this bot’s context on every turn.
          {document?.file && ` Mirrored to ${toDisplayWorkspacePath(document.file)}.`}
        </Hint>
        <span
          className={classNames("fact", isOverLimit || isUnsaved ? "font-semibold text-danger" : "text-ink-secondary")}
        >
          {`${formatNumber(bytes)} / ${formatNumber(BOT_FIELD_LIMITS.soul)} bytes${isUnsaved ? " — not saved" : ""}`}
        </span>
      </div>
    </div>
  );
}

/** Warns that someone else has changed the instructions while the user was typing. */
function ConflictBanner({ soul, theirs }: { readonly soul: SoulText; readonly theirs: string }) {
  return (
    <Banner tone="warning">
      <p className="font-medium">The saved instructions have changed since you began to type.</p>
      <p className="text-sm">Your text is kept below and not saved. The saved instructions are:</p>
      <ScrollBox label="Saved instructions" className="my-2 max-h-40">
        <MessageMarkdown text={withoutMarkerLines(theirs) || "(none)"} isFile />
      </ScrollBox>
      <div className="flex flex-wrap gap-2">
        <Button onClick={soul.discard}>Use the saved instructions</Button>
        <Button onClick={soul.overwrite}>Overwrite with mine</Button>
      </div>
    </Banner>
  );
}

interface DriftBannerProps {
  readonly file: SoulDocument;
  readonly isBusy: boolean;
  readonly onResolve: (action: FileAction, file: SoulDocument) => void;
}

function DriftBanner({ file, isBusy, onResolve }: DriftBannerProps) {
  return (
    <Banner tone="warning">
      <p className="font-medium">SOUL.md on disk was edited outside the app.</p>
      <p className="wrap-anywhere text-sm">
        The bot keeps using the saved version until you choose. File: {toDisplayWorkspacePath(file.file)}
      </p>
      <ScrollBox label="SOUL.md on disk" className="my-2 max-h-40">
        <MessageMarkdown text={withoutMarkerLines(file.fileText ?? "")} isFile />
      </ScrollBox>
      <div className="flex flex-wrap gap-2">
        <Button disabled={isBusy} onClick={() => onResolve("apply-file", file)}>
          Use the file
        </Button>
        <Button disabled={isBusy} onClick={() => onResolve("discard-file", file)}>
          Keep the saved version
        </Button>
      </div>
    </Banner>
  );
}
