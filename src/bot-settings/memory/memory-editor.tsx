import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from "react";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { isFocusLost } from "@/lib/overlays/focus";
import { Banner, Button, SettingsCard, TextArea } from "@/ui";
import { Hint } from "../section-parts";
import type { OpenFile } from "./editor-state";
import { isDailyLog, MEMORY_FILE_NAME } from "./memory-files";
import type { Memory } from "./use-memory";

interface MemoryEditorProps {
  readonly botName: string;
  readonly file: OpenFile;
  readonly memory: Memory;
}

export function MemoryEditor({ botName, file, memory }: MemoryEditorProps) {
  const { conflict, isSaving, dispatch } = memory;
  const isMain = file.path === MEMORY_FILE_NAME;
  const readOnly = isDailyLog(file.path);
  const field = useRef<HTMLTextAreaElement>(null);
  useFocusOnOtherFile(field, file);
  return (
    <SettingsCard
      title={<span className="font-mono text-sm">{file.path}</span>}
      action={
        !isMain && (
          <Button variant="plain" className="-mr-2" onClick={() => memory.open(MEMORY_FILE_NAME)}>
            Back to MEMORY.md
          </Button>
        )
      }
    >
      <div className="grid grid-cols-1 gap-2">
        {conflict && (
          <Banner tone="warning">
            <p className="font-medium">{botName} changed this file while you were editing.</p>
            <p className="text-sm">
              {`Nothing has been saved. Reload to see ${botName}'s version (your draft is kept below), or overwrite it with yours.`}
            </p>
            <div className="mt-2 flex flex-wrap gap-2 [--color-raised:var(--color-card)]">
              <Button disabled={isSaving} onClick={() => memory.showBotsVersion(file.path)}>
                Reload
              </Button>
              <Button busy={isSaving} onClick={() => memory.save(file, conflict.currentHash)}>
                Overwrite with mine
              </Button>
            </div>
          </Banner>
        )}
        <TextArea
          ref={field}
          resizable
          rows={12}
          label={isMain ? "Bot memory" : `Memory file ${file.path}`}
          placeholder={
            isMain
              ? "Nothing remembered yet. The bot writes durable notes here — or add your own."
              : "Write the note here."
          }
          className="font-mono text-sm [font-variant-ligatures:none]"
          readOnly={readOnly}
          value={file.text}
          onChange={({ target }) => dispatch({ type: "typed", text: target.value })}
        />
        {readOnly ? (
          <Hint>
            Daily logs are the bot's own record of what it did; they are not loaded into conversations and are read-only
            here.
          </Hint>
        ) : (
          <div className="flex gap-2">
            <Button
              variant="accent"
              busy={isSaving}
              disabled={!file.dirty}
              onClick={() => memory.save(file, file.hash)}
            >
              {isSaving ? "Saving…" : "Save"}
            </Button>
            {file.dirty && (
              <Button variant="plain" disabled={isSaving} onClick={() => memory.discard(file)}>
                Discard changes
              </Button>
            )}
          </div>
        )}
      </div>
    </SettingsCard>
  );
}

/**
 * Scrolls to the editor when the user opens another file, because it is above the list of files and may be out of view.
 * Does nothing if the user has moved the focus out of the memory section while the file was loading.
 */
function useFocusOnOtherFile(field: RefObject<HTMLTextAreaElement | null>, { path, dirty }: OpenFile): void {
  const shownPath = useRef(path);
  const focusEditor = useEffectEvent((editor: HTMLTextAreaElement) => {
    const section = editor.closest("[data-bot-settings-section]");
    if (!isFocusLost() && !section?.contains(document.activeElement)) return;
    // Show a saved file from its beginning. In a file with unsaved text, the caret stays at the end for further typing.
    if (!dirty) editor.setSelectionRange(0, 0);
    if (hasPhoneKeyboard()) editor.scrollIntoView({ block: "center" });
    else editor.focus();
  });
  useLayoutEffect(() => {
    if (shownPath.current !== path && field.current) focusEditor(field.current);
    shownPath.current = path;
  }, [field, path]);
}
