/** The slug of the connector through which a bot works on its users' own computers. */
export const COMPUTER_CONNECTOR = "my-computer";
