import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

const returns = createEmitter();

export const noteConnectionBack = returns.publish;

/**
 * Tells when the service can be reached again after an outage. A connection that broke during sleep, or with a
 * change of network, says nothing of it, so whatever waits for an answer asks again.
 */
export const onConnectionBack = returns.subscribe;
