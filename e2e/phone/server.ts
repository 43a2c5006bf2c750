// One entry for the environment: files that it loaded one by one would each get modules of their own.
export { createApp } from '../../server/app'
export { companionOf } from '../../server/companion/turns'
export { ordersOf } from '../../server/ordering/orders'
