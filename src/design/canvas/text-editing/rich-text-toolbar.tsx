import { Bold, Italic, Link, RemoveFormatting, Underline } from "lucide-react";
import { type MouseEvent, useRef, useSyncExternalStore } from "react";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { LayerPortal } from "@/ui/layer";
import { usePlacement } from "@/ui/use-placement";
import { clearStyles } from "../../model/text/run-edits";
import { useDesignSession } from "../../session-context";
import { useViewport } from "../use-viewport";
import { domRangeOf } from "./editable-dom";
import type { SelectedWords, TextEditor, TextEditorState } from "./text-editor";
import { ColorPanel, LinkPanel } from "./toolbar-panels";

/**
 * The minimum space above the selected text for the toolbar, in pixels. With less space, the toolbar is shown below the
 * text.
 */
const MIN_ROOM_ABOVE_PX = 96;
const CARD = "pointer-events-auto rounded-lg bg-card shadow-md";

/** The formatting toolbar, which floats next to the selected text. */
export function RichTextToolbar({ editor }: { readonly editor: TextEditor }) {
  const { words, panel } = useSyncExternalStore(editor.state.subscribe, editor.state.get);
  return words && <Toolbar editor={editor} words={words} panel={panel} />;
}

interface ToolbarProps extends TextEditorState {
  readonly editor: TextEditor;
  readonly words: SelectedWords;
}

function Toolbar({ editor, words, panel }: ToolbarProps) {
  const ref = useRef<HTMLDivElement>(null);
  // Render after every pan and zoom, to move the toolbar along with the text.
  useViewport(useDesignSession().viewport);
  const wordsBox = () => domRangeOf(editor.element, words).getBoundingClientRect();
  const side = wordsBox().top < MIN_ROOM_ABOVE_PX ? "bottom" : "top";
  usePlacement(ref, wordsBox, { side, align: "center", gap: 8 });
  const togglePanel = (name: typeof panel) => (panel === name ? editor.closePanel() : editor.openPanel(name));
  const colorDot = (
    <span
      className="size-3.5 rounded-full ring-1 ring-ink/40"
      style={{ backgroundColor: words.color ?? getComputedStyle(editor.element).color }}
    />
  );

  return (
    <LayerPortal>
      <div
        ref={ref}
        data-text-toolbar=""
        role="toolbar"
        aria-label="Text style"
        className="pointer-events-none fixed top-0 left-0 z-40 flex flex-col items-center gap-1 data-[side=top]:flex-col-reverse"
        onMouseDown={keepSelection}
      >
        <div className={classNames(CARD, "flex gap-0.5 p-1 **:aria-pressed:text-accent")}>
          <IconButton label="Bold" icon={<Bold />} pressed={words.bold} onClick={() => editor.toggle("bold")} />
          <IconButton label="Italic" icon={<Italic />} pressed={words.italic} onClick={() => editor.toggle("italic")} />
          <IconButton
            label="Underline"
            icon={<Underline />}
            pressed={words.underline}
            onClick={() => editor.toggle("underline")}
          />
          <span className="m-1 w-px bg-hairline" />
          <IconButton
            label="Color"
            icon={colorDot}
            aria-expanded={panel === "color"}
            onClick={() => togglePanel("color")}
          />
          <IconButton
            label="Link"
            icon={<Link />}
            pressed={words.href !== null || panel === "link"}
            onClick={() => togglePanel("link")}
          />
          <IconButton
            label="Clear styles"
            icon={<RemoveFormatting />}
            onClick={() => editor.changeWords(clearStyles)}
          />
        </div>
        {panel && (
          <div className={classNames(CARD, "p-2")}>
            {panel === "color" ? (
              <ColorPanel editor={editor} words={words} />
            ) : (
              <LinkPanel editor={editor} words={words} />
            )}
          </div>
        )}
      </div>
    </LayerPortal>
  );
}

function keepSelection(event: MouseEvent): void {
  if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
}
