export const port = Number(process.env.E2E_PORT ?? 4273);

/** The account that the server names its first administrator. */
export const adminEmail = 'dona@velunor.example';

/** The server's log: the mails that it would send stand in it, a line each. */
export const logFile = 'test-results/server.log';
