import { Code } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { IconButton, Switch } from "@/ui";
import { useChatThread } from "../chat-thread";

export interface RawMarkdownToggleProps {
  readonly active: boolean;
  readonly onToggle: () => void;
}

/** Switches a reply between rendered Markdown and its source. */
export function RawMarkdownToggle({ active, onToggle }: RawMarkdownToggleProps) {
  const { isPhone } = useChatThread();
  if (isPhone) return <Switch checked={active} aria-label={translate("chat.showRawMarkdown")} onClick={onToggle} />;
  const label = translate(active ? "chat.showRenderedMarkdown" : "chat.showRawMarkdown");
  return <IconButton icon={<Code />} label={label} pressed={active} onClick={onToggle} />;
}

export function RawMarkdownView({ text }: { readonly text: string }) {
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
      tabIndex={0}
      dir="auto"
      className="max-h-144 overflow-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2 font-mono text-sm/5 [overflow-wrap:anywhere]"
    >
      {text}
    </pre>
  );
}
