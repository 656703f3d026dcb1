import { useState } from "react";
import { Button, Dialog, TextField } from "@/ui";
import { TEXT_LIMIT } from "./input-event";

interface TypingDialogProps {
  readonly driving: boolean;
  readonly onType: (text: string) => void;
  readonly onClose: () => void;
}

/** Enters text into the focused field of the remote page. */
export function TypingDialog({ driving, onType, onClose }: TypingDialogProps) {
  const [text, setText] = useState("");
  return (
    <Dialog title="Type into the selected page field" closeLabel="Close typing" onClose={onClose}>
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          if (!driving || !text) return;
          onType(text);
          onClose();
        }}
      >
        <TextField
          autoFocus
          label="Text for the page"
          className="flex-1"
          autoComplete="off"
          maxLength={TEXT_LIMIT}
          placeholder="Type or paste text"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <Button type="submit" size="large" variant="accent" disabled={!driving}>
          Type
        </Button>
      </form>
    </Dialog>
  );
}
