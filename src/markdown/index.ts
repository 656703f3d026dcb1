export { MessageAttachments } from "./attachments/message-attachments";
export { MessageMarkdown } from "./message-markdown";
export { itemValue } from "./source/item-numbers";
export { markdownUrlTransform } from "./source/markdown-url";
export { parseMarkdown, withDescendants } from "./source/parse-markdown";
export { parseMarkdownText } from "./source/parse-markdown-text";
export { useTypewriterReveal } from "./streaming/use-typewriter-reveal";
