export const theme = {
  id: "paper",
  name: "Paper",
  appearance: "light",
  colors: {
    background: "#f7f3ea",
    raised: "#fffdf7",
    control: "#efe8d9",
    border: "#ddd3bf",
    foreground: "#33302a",
    mutedForeground: "#736b5c",
    accent: "#8a4b2a",
    ring: "#b9ac92",
  },
};
