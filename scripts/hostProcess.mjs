/**
 * What the host's process is started with, because it can't be changed once it runs: with Node's usual four file threads
 * a single drive that stops answering takes all of them, and nothing could be saved any more.
 */
export const HOST_ENVIRONMENT = { UV_THREADPOOL_SIZE: '32' };
