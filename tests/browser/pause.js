"use strict";

module.exports = seconds => new Promise(done => setTimeout(done, seconds * 1000));
