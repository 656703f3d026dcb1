import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import type { KeyboardEvent } from "react";
import { z } from "zod";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { isImeComposing } from "@/lib/keyboard/composition";
import { useAction } from "@/lib/local-api/use-action";
import { Button, Dialog, ErrorLine, TextArea } from "@/ui";
import { useAgentChat } from "../agent/chat/agent-chat";
import { generateImage } from "../agent/chat/generate-image";
import { onTurnStart } from "../agent/chat/turns";
import type { DesignSelection } from "../model/selection";

const descriptionSchema = z.string();

/**
 * Asks for the description of an image that the agent should generate. The dialog closes once the agent's turn is
 * running.
 */
export default function GenerateImageDialog({ target }: { readonly target: DesignSelection }) {
  const chat = useAgentChat();
  const description = useKeptInput(`design image ${chat.folder}`, "", descriptionSchema);
  const { isRunning, error, run } = useAction({ title: "The image was not generated" });
  const text = description.value.trim();
  const close = () => chat.editor.set({ imageTarget: null });
  function cancel() {
    description.discard();
    close();
  }

  function submit() {
    if (!text) return;
    const stop = onTurnStart(chat, close);
    void run(async () => {
      await generateImage(chat, target, text).finally(stop);
      // Remove only the sent text: the dialog has closed by now, and the user may be describing the next image.
      description.change((typed) => (typed.trim() === text ? undefined : typed));
    });
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || isImeComposing(event.nativeEvent)) return;
    event.preventDefault();
    submit();
  }
  const where = target.nodes.length > 0 ? "in this frame" : "on this artboard";
  return (
    <Dialog
      title="Generate an image"
      description={`The agent makes it with Quarnel and puts it ${where}. Quarnel needs to be connected to your project (Design settings › Connections).`}
      onClose={close}
      footer={
        <>
          <Button size="large" onClick={cancel}>
            Cancel
          </Button>
          <Button size="large" variant="accent" busy={isRunning} disabled={!text} onClick={submit}>
            Generate
          </Button>
        </>
      }
    >
      <TextArea
        autoFocus
        ref={moveCaretToEnd}
        rows={3}
        label="Describe the image"
        placeholder="A sunlit studio desk with a laptop and plants, soft morning light"
        value={description.value}
        onChange={({ target: field }) => description.change(field.value)}
        onKeyDown={handleKeyDown}
      />
      <ErrorLine text={error} />
    </Dialog>
  );
}
