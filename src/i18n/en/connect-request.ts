export const connectRequest = {
  "connectRequest.yourBot": "",
  "connectRequest.needs": "{name} needs {app} for this",
  "connectRequest.signIn": "",
  "connectRequest.appPage": "",
  "connectRequest.connect": "",
  "connectRequest.openAgain": "",
  "connectRequest.ready": "",
  "connectRequest.done": "",
} as const;
