/** Variables that the host's process must be started with. */
export const HOST_ENVIRONMENT: Readonly<Record<string, string>>;
