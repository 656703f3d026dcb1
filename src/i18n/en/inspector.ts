export const inspector = {
  "inspector.views": "Inspector views",
  "inspector.run.title": "Run log",
  "inspector.run.hint":
    "Recorded activity for this conversation. Commands may be shortened; Events and Raw contain the recorded technical details.",
  "inspector.run.copy": "Copy redacted run log",
  "inspector.run.copied": "Copied. Review the log before sharing; redaction may not catch every secret.",
  "inspector.run.copyFailed": "Could not copy the log. Select the text to copy it manually.",
  "inspector.run.recent": "Showing the latest {count} entries.",
  "inspector.run.empty": "No recorded activity in this conversation yet.",
  "inspector.run.running": "In progress",
  "inspector.run.complete": "Completed",
  "inspector.run.failed": "Failed",
  "inspector.run.observed": "Recorded",
  "inspector.run.userInput": "User input",
  "inspector.run.screen": "Screen observed",
  "inspector.run.response": "Response recorded",
} as const;
