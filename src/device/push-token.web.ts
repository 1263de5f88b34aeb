/** Pages are not notified: only phones are. */
export const canReceivePush = () => false;

export const hasPushPermission = () => Promise.resolve(false);

export const ensurePushPermission = () => Promise.resolve(false);

export const fetchPushToken = () => Promise.resolve(null);
