/**
 * Copied text keeps its colours. Those of a dark skin would be unreadable in a mail or document, which is white. So the
 * page gets a light skin while the browser copies. Call this from a `copy` listener.
 */
export function applyCopySkin(): void {
  const selection = document.getSelection();
  if (!selection || selection.isCollapsed) return; // text in a field, or nothing
  // In Daylight, the user's own messages are white on black.
  const ownMessages = [...document.querySelectorAll(".bg-bubble-user")];
  const hasOwnMessage = ownMessages.some((own) => selection.containsNode(own, true));
  // Not on the root element, whose skin the framed pages and design mode follow: they would flash.
  document.body.dataset.skin = hasOwnMessage ? "linen" : "daylight";
  // The browser copies right after this event. An animation frame comes before the next paint, so that nothing flashes.
  requestAnimationFrame(() => delete document.body.dataset.skin);
}
