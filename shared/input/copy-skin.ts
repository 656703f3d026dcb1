/**
 * Gives the page a light skin while the browser copies the selection. Copied text keeps its colours, and the light text
 * of a dark skin would be unreadable in a white document. Call this from a `copy` listener.
 */
export function applyCopySkin(): void {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return; // nothing, or text in a form field, which has no colours
  // The Daylight skin shows the user's own messages in white on black.
  const ownMessages = [...document.querySelectorAll(".bg-bubble-user")];
  const hasOwnMessage = ownMessages.some((own) => selection.containsNode(own, true));
  // Set the skin on the body. Framed pages and design mode follow the skin of the root element, and would flash.
  document.body.dataset.skin = hasOwnMessage ? "linen" : "daylight";
  // The browser copies right after this event, and the next animation frame runs before the next paint. The light skin
  // is therefore never visible.
  requestAnimationFrame(() => delete document.body.dataset.skin);
}
