import { Button, Dialog } from "@/ui";

const AUTO_MODE_WARNING =
  "Auto mode will let this bot click, type, and run tools on this computer without asking first. Destructive and sensitive actions still stop. Continue only if you are watching.";

export interface LocalAutoModeDialogProps {
  readonly onCancel: () => void;
  readonly onConfirm: () => void;
}

/** Asks for confirmation before Auto mode is enabled on the user's own computer. */
export function LocalAutoModeDialog({ onCancel, onConfirm }: LocalAutoModeDialogProps) {
  return (
    <Dialog
      title="Allow Auto mode on this computer?"
      description={AUTO_MODE_WARNING}
      onClose={onCancel}
      footer={
        <>
          <Button size="large" onClick={onCancel}>
            Cancel
          </Button>
          <Button size="large" variant="accent" autoFocus onClick={onConfirm}>
            OK
          </Button>
        </>
      }
    />
  );
}
