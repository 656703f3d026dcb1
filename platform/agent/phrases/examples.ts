export const FIRST_FILE = "write `notes.txt`: Milk and eggs";
export const SET_UP_EXAMPLES = 'remember that you sign off with "Cheers"\nremember that you answer in German';

export function webhookCommand(address: string): string {
  return `curl ${address} --json '{"task": "say: Hello"}'`;
}
