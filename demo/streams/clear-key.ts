/** The key of the protected channels, as a list names it. It guards test pictures only. */
export const clearKey = {
  id: 'd3170c5e2f6b4f0a9c4e8a6b1d2f3e40',
  key: '8f1e0d2c3b4a59687786a5b4c3d2e1f0',
};
