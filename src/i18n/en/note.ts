export const note = {
  "note.title": "Add a comment",
  "note.placeholder": "Your comment for the bot…",
  "note.hint": "Ctrl+Enter to add",
  "note.cancel": "Cancel",
  "note.add": "Add",
  "note.comment": "Comment",
  "note.sourceReply": "{name}'s reply at {time}",
  "note.sourceReplyNoTime": "{name}'s reply",
  "note.region": "Annotate a region",
  "note.regionHint": "Drag a box around what you want to comment on",
  "note.regionFailed": "The snapshot could not be saved",
} as const;
