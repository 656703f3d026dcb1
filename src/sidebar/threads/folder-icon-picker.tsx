import type { KeyboardEvent } from "react";
import { translate } from "@/lib/language/translate";
import { FOLDER_EMOJIS } from "@/lib/threads/folder-emojis";
import { TextField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { FolderEmoji } from "@/ui/folder-emoji";

const EMOJI_LENGTH = 64;

export interface FolderIconPickerProps {
  /** The chosen emoji. Empty for the default folder icon. */
  readonly emoji: string;
  readonly disabled: boolean;
  readonly onChange: (emoji: string) => void;
  readonly onClose: () => void;
}

export function FolderIconPicker({ emoji, disabled, onChange, onClose }: FolderIconPickerProps) {
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== "Escape") return;
    event.preventDefault(); // keep the surrounding dialog open
    onClose();
  }
  return (
    <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-2" onKeyDown={handleKeyDown}>
      <p className="text-ink-secondary text-sm">{translate("folder.emojiHint")}</p>
      <div className="grid grid-cols-13 phone:grid-cols-7">
        {["", ...FOLDER_EMOJIS].map((choice) => (
          <button
            key={choice}
            type="button"
            aria-pressed={choice === emoji}
            aria-label={choice || translate("folder.defaultIcon")}
            title={choice === "" ? translate("folder.defaultIcon") : undefined}
            className={classNames(
              "grid aspect-square place-items-center rounded-sm transition-colors enabled:hover:bg-raised disabled:opacity-50",
              choice === emoji && "bg-raised inset-ring inset-ring-accent-border",
            )}
            onClick={() => onChange(choice)}
          >
            <FolderEmoji emoji={choice || undefined} size={16} />
          </button>
        ))}
      </div>
      <TextField
        label={translate("folder.emoji")}
        placeholder={translate("folder.emoji")}
        maxLength={EMOJI_LENGTH}
        value={emoji}
        onChange={({ target }) => onChange(target.value)}
      />
    </fieldset>
  );
}
