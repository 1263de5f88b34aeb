/** Pages are not notified: only phones are. */
export const ensurePushPermission = () => Promise.resolve(false);

export const fetchPushToken = () => Promise.resolve(null);
