/**
 * Width steps by name, rising from 0 to 1200.
 */
export const breakpoints = { xs: 0, sm: 576, md: 720, lg: 992, xl: 1200 };
