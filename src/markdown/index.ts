export { MessageMarkdown, type MessageMarkdownProps } from "./MessageMarkdown";
export type { MessageRef } from "./markdown-context";
export { NotePopover, type NotePopoverProps } from "./notes/NotePopover";
export { RegionSelector, type RegionSelectorProps } from "./notes/RegionSelector";
export { useTypewriterReveal } from "./streaming/use-typewriter-reveal";
