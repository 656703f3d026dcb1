const HTTPS_WITHOUT_BLANKS = /^https:\/\/[^\s\\]+$/i;

/** Whether the text is a server's pairing link, such as "https://bots.example.com/pair#code=XXXX-XXXX-XXXX". */
export function isHostedPairingLink(text: string): boolean {
  const link = text.trim();
  if (!HTTPS_WITHOUT_BLANKS.test(link) || !URL.canParse(link)) return false;
  const { username, password, search, pathname, hash } = new URL(link);
  if (username || password || search || !/^\/pair\/?$/.test(pathname)) return false;
  const code = /[#&]code=([^&]*)/.exec(hash)?.[1] ?? "";
  try {
    return decodeURIComponent(code).trim() !== "";
  } catch {
    return false;
  }
}
