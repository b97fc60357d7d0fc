/** How the servers pick the batches that give up a quantity: the oldest, the first to expire, or by hand. */
export type DeductionModel = 'CreateTime' | 'ExpireTime' | 'Config'
