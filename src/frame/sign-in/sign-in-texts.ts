/** The sign-in methods. "code" means a personal access token, which a pairing link may prefill. */
export type SignInMode = "email" | "signup" | "password" | "code";

export function headingOf(mode: SignInMode, title: string): string {
  if (mode === "code") return `Connect to ${title}`;
  return mode === "signup" ? `Create your account for ${title}` : `Sign in to ${title}`;
}

export function introOf(mode: SignInMode, codeSentTo: string | undefined): string {
  if (codeSentTo !== undefined) {
    return `We emailed a 6-digit code to ${codeSentTo}. It works once and expires in an hour.`;
  }
  switch (mode) {
    case "signup":
      return "Enter your email. We will send a one-time code to confirm it, and your free account is ready.";
    case "email":
      return "Enter your email and we will send you a one-time code.";
    case "password":
      return "Sign in with your Orvane email and password.";
    case "code":
      return "Paste an Orvane personal access token (Settings → API keys on the web app).";
  }
}
