import { Monitor } from "lucide-react";
import { ModalShell } from "@/ui";
import { useConnectQuestion } from "./connect-this-pc";

/** Shows the question of `askToConnectThisPc`. Mount it once. */
export function ConnectThisPcDialogHost() {
  const question = useConnectQuestion();
  if (!question) return null;
  const [title = "", ...lines] = question.text.split("\n");
  return (
    <ModalShell
      open
      tone="neutral"
      icon={<Monitor className="size-5 text-ink-secondary" />}
      title={title}
      body={<p className="whitespace-pre-line">{lines.join("\n").trim()}</p>}
      confirmLabel="Connect"
      onCancel={() => question.answer(false)}
      onConfirm={() => question.answer(true)}
    />
  );
}
