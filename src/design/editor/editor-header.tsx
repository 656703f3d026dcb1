import { UNTITLED_DESIGN } from "@shared/design/manifest";
import { Check, X } from "lucide-react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { Spinner } from "@/ui";
import { HeaderBar, ToolbarButton, ToolbarSeparator } from "../chrome/header-bar";
import { CodeFormatButton } from "../export/panels/code-format-button";
import { useDesignDocument, useDesignSession } from "../session-context";
import { AppearanceToggle } from "../settings/appearance-settings";
import { DesignSettings } from "../settings/design-settings-dialog";
import { HistoryButtons, PrototypeButtons, VersionHistoryButton, ZoomButtons } from "./header-buttons";
import { ToolButtons } from "./tool-buttons";

export function EditorHeader({ onClose }: { readonly onClose: () => void }) {
  return (
    <HeaderBar
      left={
        <>
          <DesignName />
          <SaveState />
        </>
      }
      centre={<ToolButtons />}
      right={
        <>
          <HistoryButtons />
          <ZoomButtons />
          <ToolbarSeparator />
          <PrototypeButtons />
          <VersionHistoryButton />
          <CodeFormatButton />
          <AppearanceToggle />
          <DesignSettings />
          <ToolbarButton label="Close design" icon={<X />} onClick={onClose} />
        </>
      }
    />
  );
}

function DesignName() {
  const { folder } = useDesignSession();
  const name = useDesignDocument(({ snapshot }) => snapshot?.manifest.name);
  return (
    <>
      <span aria-hidden="true" className="-ml-1 text-ink-tertiary">
        /
      </span>
      <span title={folder} className="truncate font-medium">
        {name && name !== UNTITLED_DESIGN ? name : baseName(folder)}
      </span>
    </>
  );
}

function SaveState() {
  const isLoaded = useDesignDocument(({ snapshot }) => snapshot !== null);
  const saveError = useDesignDocument((state) => state.saveError);
  const saving = useDesignDocument((state) => state.saving);
  if (!isLoaded) return null;
  if (saveError) {
    return (
      <span title={saveError} className="flex-none pl-1 font-medium text-danger text-sm">
        Not saved
      </span>
    );
  }
  const text = saving ? "Saving…" : "Saved";
  return (
    <span className="flex-none pl-1 text-ink-secondary text-sm">
      <span className="max-[1250px]:hidden">{text}</span>
      <span role="img" aria-label={saving ? "Saving" : "Saved"} title={text} className="flex min-[1250px]:hidden">
        {saving ? <Spinner className="size-3.5 text-current" /> : <Check className="size-3.5" />}
      </span>
    </span>
  );
}
