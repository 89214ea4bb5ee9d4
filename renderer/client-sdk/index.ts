export {}
console.log('sdk')
