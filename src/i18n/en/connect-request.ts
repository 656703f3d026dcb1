export const connectRequest = {
  "connectRequest.yourBot": "Your bot",
  "connectRequest.needs": "{name} needs {app} for this",
  "connectRequest.signIn":
    "Sign in on {host}. Orvane never sees your password, and you can disconnect any time in Connected apps.",
  "connectRequest.appPage": "{app}'s page",
  "connectRequest.connect": "Connect {app}",
  "connectRequest.openAgain": "Open {app} again",
  "connectRequest.ready": "Ready to send",
  "connectRequest.done": "Done — tell it to carry on",
} as const;
